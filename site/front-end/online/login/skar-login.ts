/** The login screen: log in, create an account, change its password or e-mail address, or ask for a new password. */
import { FRONTEND } from "../../../drawing/frontend-files.ts";
import { PASSWORD_CHANGED } from "../../../engine/packets/chat-messages.ts";
import { TEXT_COLOUR } from "../../../engine/values.ts";
import { createLatest } from "../../../lib/latest.ts";
import { FAILURE_EVENT, failureFields } from "../../../online/failure.ts";
import { createLogo, finish, sceneKit } from "../../scene-kit.ts";
import { type Choices, cancelLabel, type Message, messageBoxes, okLabel } from "../message-box.ts";
import { onlineFont } from "../online-art.ts";
import type { OnlineScreen } from "../online-screen.ts";
import { DIAL_FAILED } from "../skar-dial.ts";
import { createTextPane } from "../text-pane.ts";
import { createWidgetScreen } from "../widget-screen.ts";
import type { Layer, View } from "../widgets.ts";
import {
  createLoginFields,
  FORMS,
  type FormName,
  fieldIds,
  formWidgets,
  loginWidgets,
  TERMS_TEXT,
  termsWidgets,
} from "./login-layout.ts";
import type { LoginOptions } from "./login-options.ts";
import { createRefusalMessage, failureMessage, LOGON_EVENT, logonFailureEvent } from "./logon-failure-texts.ts";

const STILL_WRONG_STRING = 11107;
const PASSWORD_SENT_STRING = 11104;
const UPDATES_PER_MS = 60 / 1000;
const WAITING: Message = { title: "Please Wait", body: "Waiting for Skarnhold to answer." };

export type SkarLoginScreen = ReturnType<typeof createSkarLoginScreen>;

/** Throws when the screen's art can't be read. */
export function createSkarLoginScreen(options: LoginOptions) {
  const { string } = options;
  const kit = sceneKit(options);
  kit.background(FRONTEND.background);
  const logo = finish(createLogo(kit, "sky"));
  const { measure } = onlineFont(kit, "body");
  const messageBox = messageBoxes(string, measure);
  const terms = createTextPane("terms", TERMS_TEXT, measure);
  const fields = createLoginFields();
  const ui = createWidgetScreen(options, describe);
  let view: FormName | "terms" = "login";
  let notice: { readonly message: Message; readonly choices: Choices } | null = null;
  const latestRequest = createLatest();
  const isBusy = () => !latestRequest.signal.aborted;
  let lastAccount = options.lastAccount;
  /** The account of the last logon, if its password was refused. */
  let refusedAccount: string | null = null;

  /** Opens a form with nothing in it but the last account's name. */
  function open(next: typeof view): void {
    view = next;
    notice = null;
    for (const field of Object.values(fields)) field.text = "";
    if (next !== "create") fields.account.text = lastAccount;
    ui.focus(next !== "terms" && fields.account.text ? fields[fieldIds(next)[1]!] : null);
  }
  const openLogin = () => open("login");

  function closeNotice(): void {
    notice = null;
  }

  function show(message: Message, ok = closeNotice): void {
    notice = { message, choices: { ok } };
  }
  const showLineBroke = (ok: () => void) => show(failureMessage(LOGON_EVENT.other, string), ok);

  function reset(): void {
    latestRequest.end();
    ui.screen.cancel();
    openLogin();
  }

  function exit(): void {
    reset();
    options.onExit();
  }

  function fail(error: unknown): void {
    latestRequest.end();
    const { transport, logonReason, noticeString } = failureFields(error);
    const event = logonFailureEvent(error);
    const account = fields.account.text;
    const isWrongAgain = event === LOGON_EVENT.wrongPassword && refusedAccount === account;
    refusedAccount = event === LOGON_EVENT.wrongPassword ? account : null;
    if (transport) {
      show(failureMessage(event === FAILURE_EVENT.linkLost ? event : DIAL_FAILED, string), exit);
      return;
    }
    const message = failureMessage(event, string, logonReason);
    const reason = isWrongAgain ? STILL_WRONG_STRING : noticeString;
    show(reason ? { ...message, body: string(reason) } : message);
  }

  /** The screen is busy until the request ends. */
  async function request<T>(start: () => Promise<T>, done: (result: T) => void, failed: (error: unknown) => void) {
    const signal = latestRequest.begin();
    notice = null;
    let finishWith: () => void;
    try {
      const result = await start();
      finishWith = () => done(result);
    } catch (error) {
      finishWith = () => failed(error);
    }
    if (signal.aborted) return;
    latestRequest.end();
    finishWith();
  }

  function logOn(account: string, password: string): void {
    lastAccount = account;
    options.onRemember(account);
    openLogin();
    const loggedOn = () => {
      refusedAccount = null;
    };
    void request(() => options.onAuthenticate({ account, password }), loggedOn, fail);
  }

  function readTerms(): void {
    const opened = (text: string) => {
      terms.set([{ text: text.replaceAll("\r", ""), colour: TEXT_COLOUR.white }]);
      open("terms");
    };
    void request(options.onTermsOfService, opened, (error) =>
      failureFields(error).transport ? showLineBroke(exit) : fail(error),
    );
  }

  function createAccount(): void {
    const [account, password] = [fields.account.text, fields.password.text];
    function refused(error: unknown): void {
      const { createResult } = failureFields(error);
      ui.focus(fields.account);
      if (createResult === undefined) fail(error);
      else show(createRefusalMessage(createResult, string));
    }
    void request(
      () => options.onCreateAccount({ account, password }),
      () => logOn(account, password),
      refused,
    );
  }

  function changePassword(): void {
    const [account, password, newPassword] = [fields.account.text, fields.password.text, fields.newPassword.text];
    function answered(code: number): void {
      if (code === PASSWORD_CHANGED) {
        logOn(account, newPassword);
        return;
      }
      fields.password.text = "";
      ui.focus(fields.password);
      show(failureMessage(LOGON_EVENT.wrongPassword, string));
    }
    void request(
      () => options.onChangePassword({ account, password, newPassword }),
      answered,
      () => showLineBroke(openLogin),
    );
  }

  /** Sends a request that the server does not answer, and then shows the receipt. */
  const post = (send: () => Promise<unknown>, receipt: Message) =>
    void request(
      send,
      () => show(receipt, openLogin),
      () => showLineBroke(openLogin),
    );

  const SEND: Readonly<Record<FormName, () => void>> = {
    login: () => logOn(fields.account.text, fields.password.text),
    create() {
      const body = `Create the account ${fields.account.text}?`;
      const message = { title: FORMS.create.title, body, detail: "Keep its password safe." };
      notice = { message, choices: { ok: createAccount, cancel: closeNotice } };
    },
    changePassword,
    resetPassword: () =>
      post(() => options.onResetPassword({ account: fields.account.text, email: fields.email.text }), {
        title: FORMS.resetPassword.title,
        body: string(PASSWORD_SENT_STRING),
      }),
    changeEmail() {
      const change = { account: fields.account.text, oldEmail: fields.email.text, newEmail: fields.newEmail.text };
      post(() => options.onChangeEmail(change), { title: FORMS.changeEmail.title, body: "Your request was sent." });
    },
  };

  const emptyField = (form: FormName) =>
    fieldIds(form)
      .map((id) => fields[id])
      .find(({ text }) => text === "");

  /** In a form that is not filled in, this moves on to the first empty box. */
  function submit(form: FormName): void {
    const empty = emptyField(form);
    const chosen = form === "create" ? fields.password : fields.newPassword;
    if (empty) {
      ui.focus(empty);
    } else if (fieldIds(form).includes("verify") && fields.verify.text !== chosen.text) {
      chosen.text = fields.verify.text = "";
      ui.focus(chosen);
      show({ title: FORMS[form].title, body: "The two passwords are not the same." });
    } else {
      SEND[form]();
    }
  }

  function formLayer(): Layer {
    const form = view;
    const cancel = [cancelLabel(string), openLogin] as const;
    if (form === "terms") {
      const agree = () => open("create");
      return { widgets: termsWidgets(terms.widget(), cancel, agree), submit: agree, escape: openLogin };
    }
    const send = () => submit(form);
    const ok = emptyField(form) ? null : send;
    if (form !== "login") {
      return { widgets: formWidgets(form, fields, cancel, [okLabel(string), ok]), submit: send, escape: openLogin };
    }
    const widgets = loginWidgets(fields, options.region, {
      login: ok,
      create: readTerms,
      changePassword: () => open("changePassword"),
      resetPassword: () => open("resetPassword"),
      changeEmail: () => open("changeEmail"),
      exit,
    });
    return { widgets, submit: send, escape: exit };
  }

  function describe(): View {
    const shown = isBusy() ? { message: WAITING, choices: { cancel: exit } } : notice;
    return {
      ...formLayer(),
      background: FRONTEND.background,
      dialog: shown && messageBox(shown.message, shown.choices),
      animate: (_, ms) => logo.draw(ms * UPDATES_PER_MS),
    };
  }

  openLogin();
  const screen = {
    ...ui.screen,
    /** Back to the empty login form. A request that is still awaited is forgotten. */
    reset,
    /** Shows why a logon or the session failed. */
    fail,
    get evidence() {
      return { view, busy: isBusy(), notice: notice?.message ?? null, ...ui.evidence() };
    },
  };
  return screen satisfies OnlineScreen;
}
