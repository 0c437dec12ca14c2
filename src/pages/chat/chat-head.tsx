// Which project and chat the pane shows, and the ways to others.
import { Button } from '@fluentui/react-components';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useParts } from '#pages/shared/store.ts';
import { tr } from '#types/tr.ts';
import { ChatMenu } from './chat-menu.tsx';
import { ProjectMenu } from './project-menu.tsx';
import type { Talk } from './talk.ts';

/**
 * Draws the bar above the chat: the menus of projects and chats, then buttons for files, a new
 * chat and closing. Both menus get the same `run`, so that a failure in any of their actions
 * handed to it is shown in the window.
 */
export function ChatHead({ talk }: { readonly talk: Talk }) {
  // Handlers of clicks don't wait for promises, so an error not caught here would go unhandled.
  const run = (work: Promise<unknown>) => void work.catch(talk.window.showError);
  // Without a chat there is no project whose files could be shown, and the button for them is left
  // out.
  const { workspaceId } = useParts(talk, ({ chat }) => ({ workspaceId: chat?.workspaceId }));
  return (
    <header className="chat-head">
      <ProjectMenu talk={talk} run={run} />
      <ChatMenu talk={talk} run={run} />
      <span className="chat-space" />
      {workspaceId !== undefined && (
        <Button
          size="small"
          appearance="subtle"
          icon={<Icon name="FolderOpen" />}
          title={tr('Files')}
          onClick={() => talk.window.files.toggle(talk.project(workspaceId)!)}
        />
      )}
      <Button
        size="small"
        appearance="subtle"
        icon={<Icon name="Add" />}
        title={tr('New Chat')}
        onClick={() => run(talk.newChat())}
      />
      <Button
        size="small"
        appearance="subtle"
        icon={<Icon name="Dismiss" />}
        aria-label={tr('Close {name}', { name: tr('Chat') })}
        onClick={talk.window.close}
      />
    </header>
  );
}
