/** The message for a deal that the server refused, as a string index; 0 means no message. */
import { DEAL_RESULT } from "../../engine/packets/server-packets.ts";

/** The results up to this one are not refusals. */
export const LAST_ACCEPTED_RESULT = 6;

const MESSAGE = { offerGone: 3357, hasHireling: 3358, notBought: 3359, tooLittleGold: 3361, noRoom: 3362 } as const;

const SHOP_MESSAGES: Readonly<Record<number, number>> = {
  [DEAL_RESULT.notBought]: MESSAGE.notBought,
  [DEAL_RESULT.noRoom]: MESSAGE.noRoom,
};

export const refusalString = (result: number): number =>
  result <= LAST_ACCEPTED_RESULT ? 0 : (SHOP_MESSAGES[result] ?? MESSAGE.tooLittleGold);

const HIRE_MESSAGES: Readonly<Record<number, number>> = {
  [DEAL_RESULT.done]: 0,
  3: 0,
  5: 0,
  6: 0,
  [DEAL_RESULT.hasHireling]: MESSAGE.hasHireling,
  8: MESSAGE.hasHireling,
  [DEAL_RESULT.offerGone]: MESSAGE.offerGone,
};

export const hireRefusalString = (result: number): number => HIRE_MESSAGES[result] ?? MESSAGE.tooLittleGold;
