// Finds the windows that a message of the main process is for.
import { askingWindow } from '#main/pages/messages/asking-window.ts';
import type { EventChannel } from '#shared/channels/channel.ts';
import type { DocumentEvent } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages, WindowId } from '#shell/shell.ts';
import type { Workbench } from './workbench.ts';

/** Requests to act: one window does it, the one that asked or else the one in front. */
const frontWindowChannels: ReadonlySet<string> = new Set(
  [IPC.openRequest, IPC.runCommand, IPC.menuSave, IPC.passwordPromptRequest].map(({ name }) => name),
);

export interface Senders {
  /** To the windows that the message concerns; news of settings, recent files and the like reach them all. */
  send<Message>(channel: EventChannel<Message>, message: Message): void;
  /** Answers the window, or `null` when it is gone. */
  sendTo<Message>(window: WindowId, channel: EventChannel<Message>, message: Message): WindowId | null;
  /** To the window that shows the document; a new document becomes the asking window's own. */
  sendDocumentEvent(event: DocumentEvent, to?: WindowId): void;
}

export function sendersOf(messages: Pick<Messages, 'send'>, workbench: Workbench): Senders {
  const acting = () => {
    const asking = askingWindow();
    return asking !== undefined && workbench.has(asking) ? asking : workbench.frontId();
  };
  const sendTo: Senders['sendTo'] = (window, channel, message) => {
    if (!workbench.has(window)) return null;
    messages.send(window, channel, message);
    return window;
  };
  const sendDocumentEvent: Senders['sendDocumentEvent'] = (event, to) => {
    const docId = 'document' in event ? event.document.docId : event.docId;
    const target = to ?? (event.event === 'created' ? acting() : workbench.ownerOf(docId));
    if (target === undefined) return;
    if (event.event === 'created') workbench.claimDocument(docId, target);
    sendTo(target, IPC.documentEvent, event);
  };
  return {
    sendTo,
    sendDocumentEvent,
    send(channel, message) {
      if (channel.name === IPC.documentEvent.name) return sendDocumentEvent(message as DocumentEvent);
      const docId = channel.name === IPC.menuSave.name && (message as { docId?: string }).docId;
      const one = docId ? workbench.ownerOf(docId) : acting();
      if (!frontWindowChannels.has(channel.name))
        for (const window of workbench.ids()) messages.send(window, channel, message);
      else if (one !== undefined) messages.send(one, channel, message);
    },
  };
}
