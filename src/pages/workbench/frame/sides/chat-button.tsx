// Opens and closes the chat; a dot tells that an agent has news while it is closed.
import { Button } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { chatSide } from '#pages/workbench/state/chat-side.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

/**
 * Draws the button that runs the chat command, and a dot beside it while the chat is closed and
 * some chat is unread or waits for approval.
 */
export function ChatButton() {
  const workbench = useWorkbench();
  const { isOpen } = useStore(chatSide);
  // False until the first message about projects; each message then works it out anew over all
  // chats, so it also goes back to false.
  const [hasNews, setNews] = useState(false);
  // What `on` answers becomes the effect's cleanup, which ends the subscription at unmounting.
  useEffect(
    () =>
      kestro().on(IPC.projectsChanged, projects =>
        setNews(projects.some(({ chats }) => chats.some(chat => chat.unread || chat.needsApproval))),
      ),
    [],
  );
  return (
    <span className="chat-button">
      <Button
        size="small"
        appearance="subtle"
        icon={<Icon name="Chat" />}
        title={tr('Chat')}
        aria-pressed={isOpen}
        onClick={() => workbench.runCommand('view.chat')}
      />
      {hasNews && !isOpen && <span className="chat-news" role="img" aria-label={tr('The agent has news')} />}
    </span>
  );
}
