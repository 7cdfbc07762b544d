/**
 * Buttons act on release: a press arms one for the pointer that pressed it, and only that
 * pointer's release over the same button acts. The caller knows where the buttons are and names them by a token.
 */

export function createUiButtonGesture<Token = string>() {
  let armed: { readonly pointerId: number; readonly token: Token } | null = null;
  return {
    /** Arms this button in place of whatever was armed; null arms none. */
    press(pointerId: number, token: Token | null): Token | null {
      armed = token === null ? null : { pointerId, token };
      return token;
    },
    /** The token to act on. Another pointer's release leaves the button armed. */
    release(pointerId: number, token: Token | null): Token | null {
      if (armed?.pointerId !== pointerId) return null;
      const pressed = armed.token;
      armed = null;
      return pressed === token ? pressed : null;
    },
    /** Drops the armed press of this pointer, or anyone's when none is named. Whether there was one. */
    cancel(pointerId?: number): boolean {
      if (!armed || (pointerId !== undefined && armed.pointerId !== pointerId)) return false;
      armed = null;
      return true;
    },
    /** The armed button, which is drawn pressed. */
    get token(): Token | null {
      return armed?.token ?? null;
    },
  };
}

export type UiButtonGesture<Token> = ReturnType<typeof createUiButtonGesture<Token>>;
