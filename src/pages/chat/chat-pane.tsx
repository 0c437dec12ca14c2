// The talk with an agent, at the window's right edge.
import { Button, Spinner } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { useStore } from '#pages/shared/store.ts';
import { IPC } from '#shared/channels.ts';
import type { WorkspaceSummary } from '#shared/projects.ts';
import { tr } from '#types/tr.ts';
import { ChatHead } from './chat-head.tsx';
import type { ChatWindow } from './chat-window.ts';
import { ConnectModel } from './connect-model.tsx';
import { MessageBox } from './message-box.tsx';
import { Talk } from './talk.ts';
import { Transcript } from './transcript/transcript.tsx';

export function ChatPane({ window }: { readonly window: ChatWindow }) {
  const [talk] = useState(() => new Talk(window));
  useEffect(() => talk.start(), [talk]);
  const { chat, models, projects } = useStore(talk);
  if (!models || !projects) return <Spinner className="chat-loading" />;
  const isConnected = models.providers.some(({ ready }) => ready);
  const project = projects.find(({ id }) => id === chat?.workspaceId);
  return (
    <>
      <ChatHead talk={talk} />
      {project?.missing && <MissingFolder project={project} talk={talk} />}
      {chat && (chat.items.length > 0 || chat.running) ? (
        <Transcript chat={chat} talk={talk} />
      ) : (
        <div className="chat-transcript chat-empty">
          {isConnected ? (
            <Welcome />
          ) : (
            <ConnectModel
              providers={models.providers}
              useLogin={() => window.run('settings.models')}
              signIn={() => window.run('settings.account')}
            />
          )}
        </div>
      )}
      {(isConnected || chat) && <MessageBox talk={talk} />}
    </>
  );
}

const Welcome = () => (
  <>
    <h2>{tr('What should be done?')}</h2>
    <p>
      {tr(
        'The agent reads and edits the documents of a folder with you. You see each change, and can undo it.',
      )}
    </p>
  </>
);

function MissingFolder({ project, talk }: { readonly project: WorkspaceSummary; readonly talk: Talk }) {
  const locate = () => kestro().request(IPC.locateProject, { workspaceId: project.id });
  return (
    <div className="chat-failure" role="alert">
      <p>{tr('The folder of “{name}” can’t be found.', { name: project.name })}</p>
      <Button size="small" onClick={() => void locate().catch(talk.window.showError)}>
        {tr('Locate…')}
      </Button>
    </div>
  );
}
