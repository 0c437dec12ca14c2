// Tells of a newer version of the application: while somebody looks for one, and when one is ready.
import { Button, ProgressBar } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { UpdateState } from '#shared/channels/updates.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

/**
 * Nothing is drawn until the main process sends a first update state; after that the text, the
 * progress bar and the buttons all follow from that one state. `textOf` words it, `checking` has a
 * bar without a value, and `loading` hands the bar `done`. Both Later and Close just empty the
 * state here and send nothing, so the next message from the main process brings the card back.
 * Only a `ready` state offers the restart, which goes out as a message.
 */
export function UpdateCard() {
  const [state, setState] = useState<UpdateState>();
  useEffect(() => kestro().on(IPC.updateState, setState), []);
  if (!state) return null;
  const isReady = state.status === 'ready';
  return (
    <section className="update-card" role="status" aria-label={tr('Update')}>
      <p>{textOf(state)}</p>
      {state.status === 'checking' && <ProgressBar />}
      {state.status === 'loading' && <ProgressBar value={state.done} />}
      <div className="update-choices">
        {isReady && (
          <Button
            appearance="primary"
            size="small"
            onClick={() => kestro().message(IPC.restartForUpdate, undefined)}
          >
            {tr('Restart Now')}
          </Button>
        )}
        <Button size="small" onClick={() => setState(undefined)}>
          {isReady ? tr('Later ¦not now') : tr('Close')}
        </Button>
      </div>
    </section>
  );
}

/**
 * Has no default on purpose of the types: under strict checks, a status added to `UpdateState`
 * without its text here no longer compiles.
 */
function textOf(state: UpdateState): string {
  switch (state.status) {
    case 'checking':
      return tr('Looking for a newer version…');
    case 'loading':
      return tr('Loading version {version}…', { version: state.version });
    case 'none':
      return tr('Version {current} is the newest.', { current: state.current });
    case 'ready':
      return tr('Version {version} is ready, and begins with the next start. This is {current}.', {
        version: state.version,
        current: state.current,
      });
    case 'error':
      return state.message;
  }
}
