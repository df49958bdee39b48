"""What the storage adapter calls."""
