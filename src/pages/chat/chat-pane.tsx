// The talk with an agent, at the window's right edge.
import { Button, Spinner } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { remembered } from '#core/lists/remembered.ts';
import { useParts } from '#pages/shared/store.ts';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { ChatHead } from './chat-head.tsx';
import type { ChatWindow } from './chat-window.ts';
import { ConnectModel } from './connect-model.tsx';
import { MessageBox } from './message-box.tsx';
import { removeProject } from './project-menu.tsx';
import { Talk } from './talk.ts';
import { Transcript } from './transcript/transcript.tsx';

/** It outlives the pane, which is closed and opened again at any time. */
const talkIn = remembered((window: ChatWindow) => new Talk(window));

/**
 * Waits for the models and the projects, then shows the head, the transcript or a welcome, and the
 * message box. The state lives in the `Talk` of the window, so a pane that is opened again goes on
 * with the same one.
 */
export function ChatPane({ window }: { readonly window: ChatWindow }) {
  const [talk] = useState(() => talkIn(window));
  // Tied to the mounting of the pane and not to the making of the talk, which happens once for a
  // window while panes come and go.
  useEffect(() => talk.start(), [talk]);
  // A chat without items that is already running doesn't count as blank, so its transcript is
  // shown instead of the welcome.
  const { workspaceId, missing, isBlank, models, isListed } = useParts(
    talk,
    ({ chat, models, projects }) => ({
      workspaceId: chat?.workspaceId,
      missing: folderProblem(talk.project(chat?.workspaceId)),
      isBlank: !chat || (chat.items.length === 0 && !chat.running),
      models,
      isListed: projects !== undefined,
    }),
  );
  // The two may arrive in either order. Before both are there, it can't be told whether a model is
  // connected or a folder is missing.
  const isThere = models !== undefined && isListed;
  // An effect runs after the content is on the page, so the window hears of it only once the
  // spinner is gone. It has to stand above the early return, because hooks must run in the same
  // order at each render.
  useEffect(() => {
    if (isThere) window.shown();
  }, [isThere, window]);
  if (!isThere) return <Spinner className="chat-loading" />;
  // One ready provider is enough. With none, a blank chat offers to connect one, and the message
  // box appears only if the chat belongs to a project.
  const isConnected = models.providers.some(({ ready }) => ready);
  return (
    <>
      <ChatHead talk={talk} />
      {missing !== undefined && workspaceId !== undefined && (
        <MissingFolder problem={missing} workspaceId={workspaceId} talk={talk} />
      )}
      {isBlank ? (
        <div className="chat-transcript chat-empty">
          {isConnected ? (
            <Welcome />
          ) : (
            <ConnectModel
              providers={models.providers}
              takesKeys={window.asked.state() > 0}
              useLogin={() => window.run('settings.models')}
              signIn={() => window.run('settings.account')}
            />
          )}
        </div>
      ) : (
        <Transcript talk={talk} />
      )}
      {(isConnected || workspaceId !== undefined) && <MessageBox talk={talk} />}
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

/** Why the project's folder can't be used. */
function folderProblem(project: WorkspaceSummary | undefined): string | undefined {
  // No chat, an unknown project and a folder that is there all give nothing, and the pane then
  // shows no warning.
  if (!project?.missing) return undefined;
  const { name, accessDenied } = project;
  // A folder that may not be read needs a permission and not a new place, so it gets a text of its
  // own.
  return accessDenied
    ? tr('kestro may not read the folder of "{name}". Allow it in the system’s settings, then try again.', {
        name,
      })
    : tr('The folder of “{name}” can’t be found.', { name });
}

interface Missing {
  readonly problem: string;
  readonly workspaceId: string;
  readonly talk: Talk;
}

/**
 * Offers the two ways out of a missing folder: to point at it again or to remove the project. It
 * keeps no state, and goes away when the store no longer reports the folder as missing.
 */
function MissingFolder({ problem, workspaceId, talk }: Missing) {
  const run = (work: Promise<unknown>) => void work.catch(talk.window.showError);
  const locate = () => kestro().request(IPC.locateProject, { workspaceId });
  return (
    <div className="chat-failure" role="alert">
      <p>{problem}</p>
      <div className="chat-buttons">
        <Button size="small" appearance="primary" onClick={() => run(locate())}>
          {tr('Locate…')}
        </Button>
        <Button
          size="small"
          onClick={() => run(removeProject(talk, workspaceId, talk.project(workspaceId)?.name ?? ''))}
        >
          {tr('Remove…')}
        </Button>
      </div>
    </div>
  );
}
