// What the window asks and tells: questions one after the other, and short notices that go by themselves.
import { Store } from '#pages/shared/store.ts';
import { failedEditText, textForPerson } from '#shared/text-for-person.ts';
import { ActionableError, UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface Question {
  readonly id: number;
  readonly kind: 'question' | 'error' | 'text' | 'password';
  readonly message: string;
  readonly detail?: string;
  /** What was wrong with the last answer. */
  readonly problem?: string;
  readonly buttons: readonly string[];
  /** Enter means the first button; else the one that changes nothing. */
  readonly isExpected?: boolean;
  /** The place of the button that Escape means, unless it is the last. */
  readonly atEscape?: number;
  /** The first content of a `text` question. */
  readonly text?: string;
  /** What a `text` question asks for, unless it is a name. */
  readonly label?: string;
  /** Called once, with the place of the chosen button and what was typed. */
  readonly answer: (button: number, text: string) => void;
}

type Asked = Omit<Question, 'id' | 'answer'>;

export interface Notice {
  readonly id: number;
  readonly text: string;
  readonly action?: NoticeAction;
}

/** What a button in a notice does. */
interface NoticeAction {
  readonly label: string;
  readonly run: () => void;
}

const noticeMs = 5000;
/** Time to read it and to get to its button. */
const actionMs = 10_000;

export class Questions {
  readonly shown = new Store<{
    readonly questions: readonly Question[];
    readonly notices: readonly Notice[];
  }>({
    questions: [],
    notices: [],
  });
  #lastId = 0;
  /** The errors that wait for their answer, by their messages. */
  readonly #errors = new Map<string, Promise<number>>();

  /** The place of the chosen button; dismissing gives the last one, or that of `atEscape`. */
  ask(question: Omit<Asked, 'kind'> & Partial<Pick<Question, 'kind'>>): Promise<number> {
    return this.#show({ kind: 'question', ...question }).then(({ button }) => button);
  }

  /** What the person typed, or nothing when dismissed. */
  async askText(question: Asked): Promise<string | undefined> {
    const { button, text } = await this.#show(question);
    return button === 0 ? text : undefined;
  }

  /** The same for questions that can be agreed to in several ways: what was typed, and the place of the button. */
  askWithText(question: Asked): Promise<{ readonly button: number; readonly text: string }> {
    return this.#show(question);
  }

  /**
   * Answers the command that the person chose as a way out, if any. An error that still shows is not told twice, and what
   * was given up on purpose is none.
   */
  async showError(error: unknown): Promise<string | undefined> {
    if ((error as Partial<Error> | undefined)?.name === 'AbortError') return undefined;
    const isForPeople = error instanceof UserFacingError;
    const message = textForPerson(error, failedEditText());
    const told = this.#errors.get(message);
    if (told) {
      await told;
      return undefined;
    }
    const action = error instanceof ActionableError ? error.action : undefined;
    const answer = this.ask({
      kind: 'error',
      message: isForPeople ? message : tr('That didn’t work.'),
      ...(!isForPeople && { detail: message }),
      buttons: action ? [action.label, tr('Close')] : [tr('OK')],
    });
    this.#errors.set(message, answer);
    const chosen = await answer;
    this.#errors.delete(message);
    return chosen === 0 ? action?.command : undefined;
  }

  /** A notice that still shows is not repeated, but stays as long as a new one. Answers what takes it away. */
  notify(text: string, action?: NoticeAction): () => void {
    const notice: Notice = { id: ++this.#lastId, text, ...(action && { action }) };
    const others = this.shown.state().notices.filter(shown => shown.text !== text);
    this.shown.update({ notices: [...others, notice] });
    const dismiss = () => this.dismiss(notice);
    setTimeout(dismiss, action ? actionMs : noticeMs);
    return dismiss;
  }

  dismiss(notice: Notice): void {
    this.shown.update({ notices: this.shown.state().notices.filter(({ id }) => id !== notice.id) });
  }

  #show(question: Asked): Promise<{ readonly button: number; readonly text: string }> {
    return new Promise(resolve => {
      const shown: Question = {
        ...question,
        id: ++this.#lastId,
        answer: (button, text) => {
          const questions = this.shown.state().questions.filter(other => other !== shown);
          this.shown.update({ questions });
          resolve({ button, text });
        },
      };
      this.shown.update({ questions: [...this.shown.state().questions, shown] });
    });
  }
}
