// One maker of models in Settings: a key, a sign-in in the browser, or the login of its own program.
import { Button, ProgressBar } from '@fluentui/react-components';
import { kestro } from '#bridge/kestro.ts';
import { KeyField } from '#pages/chat/connect-model.tsx';
import type { LoginRecord, ProviderStatus } from '#shared/channels/agent/models.ts';
import { IPC } from '#shared/channels.ts';
import { fileSize } from '#shared/documents/file-size.ts';
import { tr } from '#types/tr.ts';
import { useAsking } from './use-asking.ts';

const programs: Readonly<Record<string, string>> = { claude: 'Claude Code', openai: 'Codex' };

export function ProviderCard({ status }: { readonly status: ProviderStatus }) {
  return (
    <section className="settings-provider">
      <KeyField status={status} />
      {status.harness && <ProgramLogins status={status} />}
    </section>
  );
}

/** Logins that the person has in a program of the maker, and the agent that uses them. */
function ProgramLogins({ status }: { readonly status: ProviderStatus }) {
  const { provider, logins, login, auth, harness } = status;
  const { ask, problem, isBusy } = useAsking();
  const program = programs[provider]!;
  const use = (id: string) => void ask(kestro().request(IPC.chooseLogin, { provider, login: id }));
  return (
    <div className="chat-connect">
      {logins.length === 0 && <p>{tr('No {program} login was found on this computer.', { program })}</p>}
      {logins.map(each => (
        <div key={each.id} className="settings-login">
          <span>{loginText(each, program)}</span>
          {auth === 'local-login' && login === each.id ? (
            <strong>{tr('In use')}</strong>
          ) : (
            each.signedIn &&
            harness?.state === 'installed' && (
              <Button size="small" onClick={() => use(each.id)}>
                {tr('Use It')}
              </Button>
            )
          )}
        </div>
      ))}
      {logins.length > 0 && <Agent status={status} />}
      {problem && <p role="alert">{problem}</p>}
      <div className="chat-buttons">
        <Button
          size="small"
          appearance="subtle"
          disabled={isBusy}
          onClick={() => void ask(kestro().request(IPC.findLogins, undefined))}
        >
          {tr('Look Again')}
        </Button>
        {auth === 'local-login' && status.hasKey && (
          <Button
            size="small"
            onClick={() => void ask(kestro().request(IPC.chooseSignIn, { provider, auth: 'api-key' }))}
          >
            {tr('Use the Key Instead')}
          </Button>
        )}
      </div>
    </div>
  );
}

function loginText(
  { signedIn, isUnchecked, email, plan, via, problem, folder }: LoginRecord,
  program: string,
): string {
  if (isUnchecked)
    return tr('A {program} login was found in {folder}, but not checked yet.', { program, folder });
  const told = [email, plan, via].filter(Boolean).join(' · ');
  return signedIn ? `${program}: ${told || folder}` : `${problem ?? ''} (${folder})`;
}

function Agent({ status: { harness, provider } }: { readonly status: ProviderStatus }) {
  const { ask, problem } = useAsking();
  if (!harness) return null;
  const { id, state, size, done = 0 } = harness;
  const program = programs[provider]!;
  const request = (channel: typeof IPC.installHarness) => void ask(kestro().request(channel, { id }));
  return (
    <>
      {state === 'missing' && (
        <>
          <p>
            {tr('To use this login, kestro needs the agent of its maker: {size} on the disk.', {
              size: fileSize(size),
            })}
          </p>
          <div className="chat-buttons">
            <Button size="small" appearance="primary" onClick={() => request(IPC.installHarness)}>
              {tr('Install {program}’s Agent', { program })}
            </Button>
          </div>
        </>
      )}
      {state === 'installing' && (
        <>
          <ProgressBar value={done} aria-label={tr('Installing…')} />
          <div className="chat-buttons">
            <span>{tr('Installing… {percent} %', { percent: Math.round(done * 100) })}</span>
            <Button size="small" onClick={() => request(IPC.cancelHarness)}>
              {tr('Cancel')}
            </Button>
          </div>
        </>
      )}
      {state === 'installed' && (
        <div className="chat-buttons">
          <span>{tr('Its agent is installed.')}</span>
          <Button size="small" appearance="subtle" onClick={() => request(IPC.removeHarness)}>
            {tr('Remove It')}
          </Button>
        </div>
      )}
      {problem && <p role="alert">{problem}</p>}
    </>
  );
}
