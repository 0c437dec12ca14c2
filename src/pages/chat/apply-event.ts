// A chat after the news of it.
import type { ChatEvent, ChatSnapshot } from '#shared/chat/events.ts';
import type { ChatItem } from '#shared/chat/items.ts';

/** Nothing when a piece is missing: the chat has to be read anew. */
export function applyEvent(chat: ChatSnapshot, event: ChatEvent): ChatSnapshot | undefined {
  switch (event.op) {
    case 'upsert':
      return { ...chat, items: withItem(chat.items, event.item) };
    case 'append': {
      const at = chat.items.findLastIndex(({ id }) => id === event.itemId);
      // When no item has the id, `at` is -1 and this is undefined, which the next check turns
      // away.
      const item = chat.items[at];
      // A text shorter than `event.at` means that something in between never arrived.
      if (item?.type !== 'assistant' || item.text.length < event.at) return undefined;
      // Whatever stands from `event.at` on is replaced, so a piece that comes twice does no harm:
      // 'Hello' with 'lo' at 3 stays 'Hello'.
      const text = item.text.slice(0, event.at) + event.text;
      return { ...chat, items: chat.items.with(at, { ...item, text }) };
    }
    case 'remove':
      return { ...chat, items: chat.items.filter(({ id }) => id !== event.itemId) };
    case 'running': {
      // The old start is taken out first, so news without one clears it.
      const { startedAt: _, ...rest } = chat;
      return {
        ...rest,
        running: event.running,
        queued: event.queued ?? false,
        ...(event.startedAt !== undefined && { startedAt: event.startedAt }),
      };
    }
    case 'next-message': {
      // Null removes the message, while an empty text is kept.
      const { nextMessage: _, ...rest } = chat;
      return event.text === null ? rest : { ...rest, nextMessage: event.text };
    }
  }
}

function withItem(items: readonly ChatItem[], item: ChatItem): readonly ChatItem[] {
  // A known item keeps its place; a new one goes to the end.
  const at = items.findLastIndex(({ id }) => id === item.id);
  return at < 0 ? [...items, item] : items.with(at, item);
}
