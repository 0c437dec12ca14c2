// Who has the keyboard after an edit: the document takes it back from the ribbon, but not from a pane, where Tab leads
// to the next field, nor from the chat.

let isAtWork = false;

/**
 * Runs an edit that was made in a pane, or in a field of the ribbon that Tab has left. On the way from field to field,
 * nothing else tells where it comes from.
 */
export function editFromPane(edit: () => void): void {
  isAtWork = true;
  try {
    edit();
  } finally {
    isAtWork = false;
  }
}

/** Whether the document leaves the keyboard where it is. */
export const paneHasKeyboard = (): boolean =>
  isAtWork || document.activeElement?.closest('.pane, .chat-side, .inner-text') != null;
