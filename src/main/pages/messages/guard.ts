// Every message of a page passes here before any room reads it: it must come from the main frame of a workbench
// window that shows the application's own page, and hold bounded plain data.
import type { MessageChannel, RequestChannel } from '#shared/channels/channel.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages, Sender, WindowId } from '#shell/shell.ts';
import { inScopeOf } from './asking-window.ts';
import { CarriedQuestions } from './carried-questions.ts';
import type { MenuStates } from './menu-states.ts';
import { assertPayload } from './payload-check.ts';

/** What the guard asks of the workbench windows. */
export interface WorkbenchPages {
  isWorkbench(window: WindowId): boolean;
  /** The address of the page that every workbench window shows. */
  readonly entryUrl: string;
}

const withoutFragment = (address: string) => address.split('#', 1)[0];

/** Throws unless the message comes from the main frame of this window's page, showing the entry page. */
function assertSender(sender: Sender, host: WindowId | undefined, entryUrl: string): void {
  if (host === undefined || sender.window !== host || !sender.isMainFrame)
    throw new Error('Untrusted IPC sender.');
  if (withoutFragment(sender.frameAddress) !== withoutFragment(entryUrl))
    throw new Error('Untrusted IPC page.');
}

/**
 * The shell's messages with the guard before them. A question that fails it is refused, a message dropped, and
 * a synchronous read gets an empty text.
 */
export function guardedMessages(
  messages: Messages,
  pages: WorkbenchPages,
  menuStates: MenuStates,
  carried = new CarriedQuestions(),
): Messages {
  const check = (sender: Sender, payload: unknown) => {
    const host = pages.isWorkbench(sender.window) ? sender.window : undefined;
    assertSender(sender, host, pages.entryUrl);
    assertPayload([payload]);
  };
  const passes = (sender: Sender, payload: unknown) => {
    try {
      check(sender, payload);
      return true;
    } catch {
      return false;
    }
  };
  messages.answer(IPC.questionChunk, (chunk, sender) => {
    check(sender, chunk);
    carried.chunk(sender.window, chunk);
  });
  return {
    answer<Question, Answer>(
      channel: RequestChannel<Question, Answer>,
      handler: (question: Question, sender: Sender) => Answer | Promise<Answer>,
    ) {
      messages.answer(channel, async (question, sender) => {
        check(sender, question);
        const whole = carried.whole(sender.window, question);
        return inScopeOf(sender.window, () => handler(whole, sender));
      });
    },
    listen<Message>(channel: MessageChannel<Message>, handler: (message: Message, sender: Sender) => void) {
      messages.listen(channel, (message, sender) => {
        if (!passes(sender, message)) return;
        const apply = () => inScopeOf(sender.window, () => handler(message, sender));
        if (menuStates.holds(channel.name)) menuStates.report(sender.window, channel.name, apply);
        else apply();
      });
    },
    answerRead(channel, handler) {
      messages.answerRead(channel, async sender => {
        if (!passes(sender, undefined)) return '';
        try {
          const text: unknown = await inScopeOf(sender.window, () => handler(sender));
          return typeof text === 'string' ? text : '';
        } catch {
          return '';
        }
      });
    },
    send: (window, channel, message) => messages.send(window, channel, message),
    connected: handler => messages.connected(handler),
    openPort: (window, name) => messages.openPort(window, name),
  };
}
