// Errors whose message a person reads as it stands.

/** Thrown where the reader of the message is the person at the screen: it says what failed and what to do next. */
export class UserFacingError extends Error {
  override name = 'UserFacingError';
}

/** A `UserFacingError` that comes with something the person can do about it at once. */
export class ActionableError extends UserFacingError {
  override name = 'ActionableError';
  /** The label of the button, and the id of the command that it runs. */
  readonly action: { readonly label: string; readonly command: string };

  constructor(message: string, action: { readonly label: string; readonly command: string }) {
    super(message);
    this.action = action;
  }
}
