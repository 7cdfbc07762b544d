/** The login screen. */
import type { OnlineScreen } from "../online-screen.ts";
import type { LoginOptions } from "./login-options.ts";

export interface SkarLoginScreen extends OnlineScreen {
  reset(): void;
  fail(error: unknown): void;
  readonly evidence: object;
}

export function createSkarLoginScreen(_options: LoginOptions): SkarLoginScreen {
  throw new Error("TODO(lobby)");
}
