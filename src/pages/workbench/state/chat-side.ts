// Whether the chat stands beside the documents, and how wide.
import { Store } from '#pages/shared/store.ts';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import type { ChatPlace } from '#shared/chat/events.ts';

export interface ChatSide {
  readonly isOpen: boolean;
  readonly width: number;
}

const place = 'chat-side';
const usual: ChatSide = { isOpen: false, width: 360 };

function read(): ChatSide {
  try {
    const { isOpen, width } = JSON.parse(localStorage.getItem(place) ?? '{}') as Partial<ChatSide>;
    return { isOpen: isOpen === true, width: Number(width) || usual.width };
  } catch {
    return usual;
  }
}

export const chatSide = new Store<ChatSide>(read());
chatSide.subscribe(() => localStorage.setItem(place, JSON.stringify(chatSide.state())));

/** The project whose files stand at the left edge. */
export const filesSide = new Store<WorkspaceSummary | undefined>(undefined);

/** Rises when the message box is to have the keys. */
export const chatAsked = new Store(0);

/** The chat that something wants to be shown, such as a notice that was clicked. */
export const wantedChat = new Store<ChatPlace | undefined>(undefined);

/** `value` is the project's id and the chat's, with a colon between them. */
export function showChat(value = ''): void {
  const [workspaceId = '', chatId = ''] = value.split(':');
  chatSide.update({ isOpen: true });
  wantedChat.set({ workspaceId, chatId });
}

let shown = () => {};

/** The chat is there, and takes what is typed. */
export const chatShown = (): void => shown();

/** Settles when it is there: its first time takes longer. */
export function toggleChat(): Promise<void> | undefined {
  const { isOpen } = chatSide.state();
  chatSide.update({ isOpen: !isOpen });
  if (isOpen) return undefined;
  chatAsked.set(chatAsked.state() + 1);
  return new Promise(settle => {
    shown = settle;
  });
}
