// Models ask for several calls at once, such as two edits of one file, or a new presentation and a look at it.
import type { ToolDefinition } from './tool.ts';

/** Counts the calls of a turn that write, which run one by one. */
export class CallOrder {
  /** How many have ended. */
  ended = 0;
  /** How many had ended when the one was asked for that runs now: its author knew no more than their answers. */
  known = 0;
}

/** The same tools; a call that writes waits for all before it, and one that only reads for those that write. */
export function inOrder(definitions: readonly ToolDefinition[], order: CallOrder): readonly ToolDefinition[] {
  let writing: Promise<unknown> = Promise.resolve();
  let reading: readonly Promise<unknown>[] = [];
  return definitions.map(definition => ({
    ...definition,
    handler(input, extra) {
      if (definition.annotations?.readOnlyHint) {
        const read = writing.then(() => definition.handler(input, extra));
        reading = [...reading, read.catch(() => {})];
        return read;
      }
      const known = order.ended;
      const written = Promise.all([writing, ...reading]).then(() => {
        order.known = known;
        return definition.handler(input, extra);
      });
      writing = written
        .catch(() => {})
        .then(() => {
          order.ended += 1;
        });
      reading = [];
      return written;
    },
  }));
}
