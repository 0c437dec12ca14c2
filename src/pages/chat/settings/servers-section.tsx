// Settings ▸ Servers: programs and services whose tools an agent may use.
import { Button } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import type { ListedServer, McpServerEntry } from '#shared/agent/servers.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { FormEditor } from './form-editor.tsx';
import { ListedRow } from './listed-row.tsx';
import { RemoveButton } from './remove-button.tsx';
import { serverFrom, serverGroups } from './server-form.ts';
import { useAsking } from './use-asking.ts';

export const serversSection: SettingsSection = {
  id: 'servers',
  title: tr('Servers'),
  icon: 'PlugConnected',
  body: Servers,
};

function Servers() {
  const [servers, setServers] = useState<readonly ListedServer[]>();
  const [edited, setEdited] = useState<McpServerEntry | 'new'>();
  const { ask, problem } = useAsking();
  useEffect(() => {
    const end = kestro().on(IPC.serversChanged, setServers);
    void ask(kestro().request(IPC.listServers, undefined).then(setServers));
    return end;
  }, [ask]);
  if (edited) {
    const server = edited === 'new' ? undefined : edited;
    return (
      <FormEditor
        title={server ? tr('Edit {name}', { name: server.name }) : tr('Add a Server')}
        groups={serverGroups(server)}
        save={values => kestro().request(IPC.saveServer, serverFrom(values, server))}
        close={() => setEdited(undefined)}
      />
    );
  }
  return (
    <div className="chat-connect">
      <p>
        {tr(
          'An agent can use the tools of other programs and services that speak MCP. You are asked before each use.',
        )}
      </p>
      {problem && <p role="alert">{problem}</p>}
      {servers && servers.length > 0 && (
        <ul className="settings-list">
          {servers.map(listed => (
            <Server key={listed.server.id} listed={listed} edit={() => setEdited(listed.server)} />
          ))}
        </ul>
      )}
      <div className="chat-buttons">
        <Button onClick={() => setEdited('new')}>{tr('Add a Server…')}</Button>
      </div>
    </div>
  );
}

function Server({ listed, edit }: { readonly listed: ListedServer; readonly edit: () => void }) {
  const { server, status, isSignedIn, canMove } = listed;
  const { id, name, enabled } = server;
  const { ask, problem } = useAsking();
  const [isSigningIn, setSigningIn] = useState(false);
  const signIn = async () => {
    setSigningIn(true);
    await ask(kestro().request(IPC.signInToServer, { id }));
    setSigningIn(false);
  };
  const needsSignIn = status.state === 'needs-auth';
  const tools = 'tools' in status ? status.tools : [];
  return (
    <ListedRow
      name={name}
      told={enabled ? statusText(listed) : tr('Off')}
      isOn={enabled}
      turn={on => void ask(kestro().request(IPC.saveServer, { ...server, enabled: on }))}
      actions={
        <>
          {needsSignIn && !isSigningIn && (
            <Button size="small" appearance="primary" onClick={() => void signIn()}>
              {tr('Sign In…')}
            </Button>
          )}
          {isSigningIn && (
            <Button size="small" onClick={() => void kestro().request(IPC.cancelServerSignIn, undefined)}>
              {tr('Cancel')}
            </Button>
          )}
          {enabled && !needsSignIn && (
            <Button size="small" onClick={() => void ask(kestro().request(IPC.checkServer, { id }))}>
              {tr('Check')}
            </Button>
          )}
          {isSignedIn && (
            <Button size="small" onClick={() => void ask(kestro().request(IPC.signOutOfServer, { id }))}>
              {tr('Sign Out')}
            </Button>
          )}
          {canMove && (
            <Button size="small" onClick={() => void ask(kestro().request(IPC.moveServerToAccount, { id }))}>
              {tr('Move to My Account')}
            </Button>
          )}
          <Button size="small" onClick={edit}>
            {tr('Edit…')}
          </Button>
          <RemoveButton remove={() => void ask(kestro().request(IPC.deleteServer, { id }))} />
        </>
      }
    >
      {isSigningIn && <p>{tr('Go on in your browser.')}</p>}
      {problem && <p role="alert">{problem}</p>}
      {status.state === 'error' && (
        <details>
          <summary>{tr('Details')}</summary>
          <pre>{status.detail}</pre>
        </details>
      )}
      {tools.length > 0 && (
        <details>
          <summary>{tr('Tools')}</summary>
          <dl>
            {tools.map(tool => (
              <div key={tool.name}>
                <dt>
                  {tool.name}{' '}
                  <small>{tool.readOnly ? tr('only reads, it says') : tr('may change things')}</small>
                </dt>
                <dd>{tool.description}</dd>
              </div>
            ))}
          </dl>
        </details>
      )}
    </ListedRow>
  );
}

function statusText({ status }: ListedServer): string {
  switch (status.state) {
    case 'unknown':
      return tr('Not checked yet');
    case 'checking':
      return tr('Checking…');
    case 'ok':
      return status.tools.length === 1
        ? tr('Ready, with one tool')
        : tr('Ready, with {count} tools', { count: status.tools.length });
    default:
      return status.message;
  }
}
