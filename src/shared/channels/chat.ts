// Channels of the talk with an agent: chats, their turns, and the projects in which they stand.
import type { ChatEvent, ChatPlace, ChatSnapshot, SendMessageRequest } from '#shared/chat/events.ts';
import type { ChatItem } from '#shared/chat/items.ts';
import { event, request } from './channel.ts';

export const chatChannels = {
  chatEvent: event<ChatEvent>('chat:event'),
  openChat: request<ChatPlace, ChatSnapshot>('chat:open'),
  /** Starts a turn, or holds the message while one runs. */
  sendMessage: request<SendMessageRequest, { readonly held: boolean }>('chat:send'),
  stopTurn: request<ChatPlace, void>('chat:stop'),
  /** A step in full, which the chat shows in a short form. */
  wholeItem: request<ChatPlace & { readonly itemId: string }, ChatItem | undefined>('chat:item'),
  /** Puts the files of a turn back as they were before it; answers those that stayed, with the reasons. */
  undoTurn: request<
    ChatPlace & { readonly turn: string },
    { readonly kept: readonly { readonly path: string; readonly reason: string }[] }
  >('chat:undo'),
};
