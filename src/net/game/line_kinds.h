// What each line of a saved civilization means to players who share it: which fields name the thing it tells
// of, and what becomes of a field that two of them changed at the same time.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

struct Civ;

struct LineKind {
  enum Merge : uint8_t {
    FIELDS,   // field by field
    VALUES,   // so, too, but without a line they are only zero, while other things are gone
    ENTRIES,  // a list that only grows, entry by entry
    SLOTS,    // technologies under way, each with the days it still takes
    FLIGHTS,  // the science budget of flights by hand
    AMOUNTS,  // never travels as a line, only as a difference
    HOST,     // the host alone decides
    OWN,      // each player has their own
  };

  // A letter for each field after the word; those behind the last are CHANGED. Capitals name the thing, and
  // where all are capitals, equal lines are as many things.
  enum Field : char {
    SYSTEM = 'S',
    NAME = 'K',
    GIVEN = 'N',    // by a player to something new; whoever else gave it the same moment gets another
    AT = 's',       // a system, or -1
    CHANGED = '.',  // whoever changed it last
    SUM = '+',      // what both added or took
    OF_3 = '3',     // as LEVEL, up to the highest
    OF_5 = '5',
    POLICY = 'p',  // as CHANGED, but an index into a table
    EVENT = 'e',
    LARGER = '^',
    FLAG = '1',    // once set, it stays
    SCALED = 'x',  // both factors
    COURSE = 'f',  // of a craft's course, which changes as one
    COURSE_SYSTEM = 'g',
    HOSTS = 'h',
    HOSTS_SYSTEM = 'H',
    LEVEL = 'l',       // what both added; it never falls
    ANY_NUMBER = '*',  // colours, seeds, names that players choose
  };

  // What guests' programs may do with such lines. Whatever else they tell is left out.
  enum Guests : uint8_t { NOTHING = 0, ADD = 1, CHANGE = 2, REMOVE = 4, ALL = 7 };

  std::string_view word;
  Merge merge;
  uint8_t guests;
  std::string_view fields;
  void (*take)(Civ& to, Civ& from);  // moves what such lines hold; kinds that are read together share it

  Field field(size_t at) const {  // from 1, as the fields of a line are counted
    return at > 0 && at <= fields.size() ? Field(fields[at - 1]) : CHANGED;
  }
  bool shared() const { return guests != NOTHING; }
  bool onlyNames() const { return merge == FIELDS && !fields.empty() && fields.size() == lastName(); }
  size_t lastName() const { return fields.find_last_of("SKN") + 1; }  // 0: the word says it all
  static bool names(Field field) { return field == SYSTEM || field == NAME || field == GIVEN; }
  static bool system(Field field) {
    return field == SYSTEM || field == AT || field == COURSE_SYSTEM || field == HOSTS_SYSTEM;
  }
  static bool hosts(Field field) { return field == HOSTS || field == HOSTS_SYSTEM; }
  static int most(Field field) {  // of levels and indexes; else -1
    return field == OF_3     ? 3
           : field == OF_5   ? 5
           : field == LEVEL  ? 99
           : field == POLICY ? 2
           : field == EVENT  ? 6
                             : -1;
  }
  static bool course(Field field) { return field == COURSE || field == COURSE_SYSTEM; }

  // By the word that a line begins with. Unknown lines belong to the host.
  static const LineKind& of(std::string_view line);
};
