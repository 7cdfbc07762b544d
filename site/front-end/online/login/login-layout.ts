/** The forms of the login screen: their text boxes, and where everything stands. */
import { MAX_NAME_LENGTH } from "../../../engine/names.ts";
import { TEXT_COLOUR } from "../../../engine/values.ts";
import { SCENE } from "../../../lib/scene.ts";
import {
  BUTTON,
  box,
  button,
  heading,
  type ListWidget,
  labelledField,
  line,
  passwordField,
  text,
  textField,
  type Widget,
} from "../widgets.ts";

const MAX_LENGTH = { password: 64, email: 100 } as const;
const NO_SPACE = /^[!-~]$/;

export const createLoginFields = () => ({
  account: textField(MAX_NAME_LENGTH, NO_SPACE),
  password: passwordField(MAX_LENGTH.password),
  newPassword: passwordField(MAX_LENGTH.password),
  verify: passwordField(MAX_LENGTH.password),
  email: textField(MAX_LENGTH.email, NO_SPACE),
  newEmail: textField(MAX_LENGTH.email, NO_SPACE),
});
export type LoginFields = ReturnType<typeof createLoginFields>;
export type FieldId = keyof LoginFields;

interface Form {
  readonly title: string;
  /** The caption of each text box, from top to bottom. */
  readonly fields: Readonly<Partial<Record<FieldId, string>>>;
}

const account = "Account name";

export const FORMS = {
  login: { title: "Skarnhold", fields: { account, password: "Password" } },
  create: { title: "Create New Account", fields: { account, password: "Password", verify: "Repeat the password" } },
  changePassword: {
    title: "Change Password",
    fields: { account, password: "Old password", newPassword: "New password", verify: "Repeat the new password" },
  },
  resetPassword: { title: "Get New Password", fields: { account, email: "Registered e-mail address" } },
  changeEmail: {
    title: "Change E-mail",
    fields: { account, email: "Old e-mail address", newEmail: "New e-mail address" },
  },
} as const satisfies Record<string, Form>;
export type FormName = keyof typeof FORMS;

export const fieldIds = (name: FormName) => Object.keys(FORMS[name].fields) as FieldId[];

const FORM = { x: 220, y: 214, width: 360, inset: 36, titleTop: 28, fieldsTop: 56, pitch: 50, below: 58 } as const;
const TERMS = box(120, 214, 560, 360);
export const TERMS_TEXT = box(TERMS.x + 26, TERMS.y + 56, TERMS.width - 52, 238);
/** From a slab's lower edge up to the top of its buttons. */
const BUTTONS_RISE = 45;
const WIDE = { x: 264, width: 272 } as const;
const MENU = { top: 436, pitch: 38 } as const;
const EXIT = { x: 33, y: 550 } as const;

const MENU_LABELS = {
  create: "CREATE NEW ACCOUNT",
  changePassword: "CHANGE PASSWORD",
  resetPassword: "GET NEW PASSWORD",
  changeEmail: "CHANGE E-MAIL",
} as const;

type Action = (() => void) | null;
/** A button's label and what it does. */
type Choice = readonly [label: string, act: Action];

function formSlab(name: FormName, fields: LoginFields): { widgets: Widget[]; buttonsTop: number } {
  const form: Form = FORMS[name];
  const ids = fieldIds(name);
  const height = FORM.fieldsTop + ids.length * FORM.pitch + FORM.below;
  const row = (top: number) => line(FORM.x + FORM.inset, FORM.y + top, FORM.width - 2 * FORM.inset);
  const widgets: Widget[] = [
    { kind: "slab", box: box(FORM.x, FORM.y, FORM.width, height) },
    heading(row(FORM.titleTop), form.title),
    ...ids.flatMap((id, i) => labelledField(id, form.fields[id]!, fields[id], row(FORM.fieldsTop + i * FORM.pitch))),
  ];
  return { widgets, buttonsTop: FORM.y + height - BUTTONS_RISE };
}

function buttonPair(y: number, cancel: Choice, okId: string, ok: Choice): Widget[] {
  return [
    button("cancel", cancel[0], { x: WIDE.x - 4, y }, cancel[1]),
    button(okId, ok[0], { x: WIDE.x + WIDE.width - BUTTON.width + 4, y }, ok[1]),
  ];
}

export function loginWidgets(
  fields: LoginFields,
  region: string,
  actions: Readonly<Record<"login" | "exit" | keyof typeof MENU_LABELS, Action>>,
): Widget[] {
  const { widgets, buttonsTop } = formSlab("login", fields);
  const menu = Object.keys(MENU_LABELS) as (keyof typeof MENU_LABELS)[];
  const gateway = box(SCENE.width - EXIT.x - 200, EXIT.y + 4, 200, 28);
  return [
    ...widgets,
    button("login", "LOG IN", { ...WIDE, y: buttonsTop }, actions.login),
    ...menu.map((id, i) => button(id, MENU_LABELS[id], { ...WIDE, y: MENU.top + i * MENU.pitch }, actions[id])),
    button("exit", "EXIT", EXIT, actions.exit),
    { kind: "well", box: gateway },
    text(line(gateway.x, gateway.y + 5, gateway.width), `Gateway: ${region}`, {
      colour: TEXT_COLOUR.gold,
      centred: true,
    }),
  ];
}

export function formWidgets(name: FormName, fields: LoginFields, cancel: Choice, ok: Choice): Widget[] {
  const { widgets, buttonsTop } = formSlab(name, fields);
  return [...widgets, ...buttonPair(buttonsTop, cancel, "ok", ok)];
}

export const termsWidgets = (terms: ListWidget, cancel: Choice, agree: Action): Widget[] => [
  { kind: "slab", box: TERMS },
  heading(line(TERMS.x, TERMS.y + FORM.titleTop, TERMS.width), "Terms of Service"),
  terms,
  ...buttonPair(TERMS.y + TERMS.height - BUTTONS_RISE, cancel, "agree", ["AGREE", agree]),
];
