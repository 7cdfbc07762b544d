/** Ids from the sample game's tables (`sample/tables/`), for the tests and benchmarks that play in its world. */

// Levels
export const TOWN = 1;
export const FIELD = 2;
export const CRYPT = 3;
export const HAVEN = 40;

// Townspeople
export const WARDEN = 146;
export const MENDER = 148;
export const SMITH = 154;

// Map objects
export const WAYPOINT = 119;
export const STASH = 267;

// Skills
export const ATTACK = 0;
export const CINDER_DART = 20;
