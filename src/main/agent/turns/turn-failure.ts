// Why a turn ended before its end, as the chat tells it.
import { KestroUnreachableError } from '#main/accounts/service/backend.ts';
import type { ErrorItem, Notice } from '#shared/chat/items.ts';
import { textForPerson } from '#shared/text-for-person.ts';
import { ActionableError, UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** A sentence that says what to do. */
export class TurnFailure extends UserFacingError {
  override name = 'TurnFailure';
  readonly notice: Notice | undefined;
  /** The same request may well work a moment later. */
  readonly canRetry: boolean;

  constructor(message: string, options: { readonly notice?: Notice; readonly canRetry?: boolean } = {}) {
    super(message);
    this.notice = options.notice;
    this.canRetry = options.canRetry ?? false;
  }
}

export function errorItem(error: unknown): ErrorItem {
  const notice =
    error instanceof TurnFailure ? error.notice : error instanceof ActionableError ? error.action : undefined;
  const canRetry =
    !(error instanceof UserFacingError) ||
    error instanceof KestroUnreachableError ||
    (error instanceof TurnFailure && error.canRetry);
  return {
    id: `error-${Date.now()}`,
    type: 'error',
    message: textForPerson(
      error,
      tr('The agent met a problem and stopped. What it did so far is kept; you can undo it.'),
    ),
    ...(notice && { notice }),
    ...(canRetry && { canRetry: true }),
  };
}
