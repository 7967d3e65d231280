"""The services that tools/test_server.py starts."""
