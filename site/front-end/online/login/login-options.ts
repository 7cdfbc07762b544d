/** What the login screen needs from the shell. A callback that rejects has its error shown by the screen. */
import type { SceneArt } from "../../scene-kit.ts";
import type { StringTable } from "../online-screen.ts";

type Texts<Name extends string> = Readonly<Record<Name, string>>;

export interface LoginOptions extends SceneArt {
  /** The gateway's name. */
  readonly region: string;
  readonly lastAccount: string;
  readonly string: StringTable;
  /** Called before each logon. */
  onRemember(account: string): void;
  onAuthenticate(credentials: Texts<"account" | "password">): Promise<unknown>;
  onTermsOfService(): Promise<string>;
  onCreateAccount(credentials: Texts<"account" | "password">): Promise<unknown>;
  /** Resolves with the server's code, which is 1 when the password was changed. */
  onChangePassword(request: Texts<"account" | "password" | "newPassword">): Promise<number>;
  onResetPassword(request: Texts<"account" | "email">): Promise<unknown>;
  onChangeEmail(request: Texts<"account" | "oldEmail" | "newEmail">): Promise<unknown>;
  onExit(): void;
}
