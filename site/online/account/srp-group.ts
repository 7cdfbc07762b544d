/**
 * The group of the password-proof logon. Client and server must agree on it, so an operator replaces these with the
 * constants of the real service. These are a safe prime made with `openssl prime -generate -safe`, and a generator for it.
 */

const SRP_N_HEX = "F125DF183E2F4A4534778DAB587A8A6719986C3BB2F8A6C053628CECDEA2633B";
export const SRP_N = BigInt(`0x${SRP_N_HEX}`);
export const SRP_G = 2n;
