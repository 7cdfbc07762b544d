/**
 * Buttons act on release: a press arms one for the pointer that pressed it, and only that
 * pointer's release over the same button acts. The caller knows where the buttons are and names them by a token.
 */

export interface UiButtonGesture<Token> {
  /** Arms this button in place of whatever was armed; null arms none. */
  press(pointerId: number, token: Token | null): Token | null;
  /** The token to act on. Another pointer's release leaves the button armed. */
  release(pointerId: number, token: Token | null): Token | null;
  /** Drops the armed press of this pointer, or anyone's when none is named. Whether there was one. */
  cancel(pointerId?: number): boolean;
  /** The armed button, which is drawn pressed. */
  readonly token: Token | null;
}

export function createUiButtonGesture<Token = string>(): UiButtonGesture<Token> {
  let armed: { readonly pointerId: number; readonly token: Token } | null = null;
  return {
    press(pointerId, token) {
      armed = token === null ? null : { pointerId, token };
      return token;
    },
    release(pointerId, token) {
      if (armed?.pointerId !== pointerId) return null;
      const pressed = armed.token;
      armed = null;
      return pressed === token ? pressed : null;
    },
    cancel(pointerId) {
      if (!armed || (pointerId !== undefined && armed.pointerId !== pointerId)) return false;
      armed = null;
      return true;
    },
    get token() {
      return armed?.token ?? null;
    },
  };
}
