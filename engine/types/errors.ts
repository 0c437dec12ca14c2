// Errors whose message a person reads as it stands.

/** Thrown where the reader of the message is the person at the screen: it says what failed and what to do next. */
export class UserFacingError extends Error {
  override name = 'UserFacingError';

  get isForPerson(): true {
    return true;
  }
}

/** A button: its label, the id of the command that it runs, and what the command is about. */
export interface PersonalAction {
  readonly label: string;
  readonly command: string;
  readonly value?: string;
}

/** A `UserFacingError` that comes with something the person can do about it at once. */
export class ActionableError extends UserFacingError {
  override name = 'ActionableError';
  readonly action: PersonalAction;

  constructor(message: string, action: PersonalAction) {
    super(message);
    this.action = action;
  }
}

// A page and its bridge are bundles of their own, each with a copy of these classes: one knows the other's errors.
const isForPerson = (value: unknown) =>
  (value as Partial<UserFacingError> | undefined | null)?.isForPerson === true;
const byClass = Function.prototype[Symbol.hasInstance];
const brandChecks = new Map<unknown, (value: unknown) => boolean>([
  [UserFacingError, isForPerson],
  [ActionableError, value => isForPerson(value) && 'action' in (value as object)],
]);
Object.defineProperty(UserFacingError, Symbol.hasInstance, {
  value(this: unknown, value: unknown): boolean {
    return brandChecks.get(this)?.(value) ?? byClass.call(this as never, value);
  },
});
