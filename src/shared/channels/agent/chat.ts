// Channels of the talk with an agent: chats, their turns, and the projects in which they stand.

import { event, message, request } from '#shared/channels/channel.ts';
import type {
  ChatEvent,
  ChatPlace,
  HeldMessage,
  OpenedChat,
  SendMessageRequest,
} from '#shared/chat/events.ts';
import type { ChatItem, Json } from '#shared/chat/items.ts';

export const chatChannels = {
  chatEvent: event<ChatEvent>('chat:event'),
  openChat: request<ChatPlace, OpenedChat>('chat:open'),
  /** What the person is writing, after each change. */
  keepDraft: message<{ readonly chatId: string; readonly draft: HeldMessage }>('chat:keep-draft'),
  /** Shows the chat in the window that asks. */
  showChat: request<ChatPlace, void>('chat:show'),
  /** Starts a turn, or holds the message while one runs. */
  sendMessage: request<SendMessageRequest, { readonly held: boolean }>('chat:send'),
  stopTurn: request<ChatPlace, void>('chat:stop'),
  /** Goes on after a turn that was cut off, or sends a request again that failed. */
  continueChat: request<ChatPlace, void>('chat:continue'),
  /** Gives the held message back, to be written on; null when it was sent already. */
  takeBackMessage: request<ChatPlace, HeldMessage | null>('chat:take-back'),
  answerApproval: request<{ readonly itemId: string; readonly allowed: boolean }, void>('chat:approve'),
  /** `text` is the message that follows. */
  submitForm: request<
    ChatPlace & { readonly itemId: string; readonly submission: Json; readonly text: string },
    void
  >('chat:form'),
  /** Asks for files that go along with the next message; answers their copies. */
  attachFiles: request<void, readonly string[]>('chat:attach'),
  /** Files that were dropped or pasted, which the page has as bytes. */
  attachBytes: request<{ readonly name: string; readonly bytes: Uint8Array }, string>('chat:attach-bytes'),
  /** Has the windows that show the file, or files in the folder, save them; false when one wasn't saved. */
  saveForAgent: request<{ readonly path: string }, boolean>('chat:save-file'),
  /** A picture file of the project, or a presentation's first slide, as the address of an image; null for anything else. */
  projectPicture: request<{ readonly workspaceId: string; readonly path: string }, string | null>(
    'chat:picture',
  ),
  /** The same for a file that goes along with a message. */
  attachedPicture: request<string, string | null>('chat:attached-picture'),
  /** A step in full, which the chat shows in a short form. */
  wholeItem: request<ChatPlace & { readonly itemId: string }, ChatItem | undefined>('chat:item'),
  /** Puts the files of a turn back as they were before it; answers those that stayed, with the reasons. */
  undoTurn: request<
    ChatPlace & { readonly turn: string },
    { readonly kept: readonly { readonly path: string; readonly reason: string }[] }
  >('chat:undo'),
};
