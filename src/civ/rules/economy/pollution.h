// Whom pollution makes restless.
#pragma once

struct Civ;
struct Colony;

double smog(const Colony& colony);        // so many people, weighed by how bad it is there
const Colony* smoggiest(const Civ& civ);  // or null
