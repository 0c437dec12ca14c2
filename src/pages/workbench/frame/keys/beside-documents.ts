// Who goes on writing a message while a document opens stays there when it is ready.

const chat = '.chat-side';

let openedAt = 0;
let writtenAt = 0;

/** A document is on its way to the front from now on. */
export const opensDocument = (): void => {
  openedAt = performance.now();
};

export function wroteBeside({ target, timeStamp }: UIEvent): void {
  if ((target as Element).closest(chat)) writtenAt = timeStamp;
}

/** Somebody was in the chat since the document began to open, and still is. */
export const writesBeside = (): boolean =>
  writtenAt > openedAt && document.activeElement?.closest(chat) != null;
