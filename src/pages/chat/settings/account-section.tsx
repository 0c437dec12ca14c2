// Settings ▸ Account: the person's account with the service, and the tools that it has.
import { Button, Select } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import type { AccountState, McpOverviewRow } from '#shared/agent/account.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { ListedRow } from './listed-row.tsx';
import { useAsking } from './use-asking.ts';

/**
 * Shows the state of the account and, once signed in, its tools. AccountPage holds both, filled by
 * a first request and then by events; SignIn only draws the account and sends requests. What these
 * change comes back to the page through the events, not through the answers.
 */
export const accountSection: SettingsSection = {
  id: 'account',
  title: tr('Account'),
  icon: 'Person',
  body: AccountPage,
  needsAccountService: true,
};

/**
 * The account and its tools are read separately, since tools are asked for only when somebody is
 * signed in.
 */
function AccountPage() {
  const [account, setAccount] = useState<AccountState>();
  const [tools, setTools] = useState<readonly McpOverviewRow[]>([]);
  const { ask, problem } = useAsking();
  useEffect(() => {
    const bridge = kestro();
    // Listening begins in the same step as the first request, so no change can slip between the
    // answer and the listener. Each call gives back the function that ends it, and the cleanup
    // runs both.
    const ends = [bridge.on(IPC.accountChanged, setAccount), bridge.on(IPC.accountToolsChanged, setTools)];
    void ask(bridge.request(IPC.accountState, undefined).then(setAccount));
    return () => {
      for (const end of ends) end();
    };
  }, [ask]);
  // Reduced to a boolean for the effect below: a new account object with another organization,
  // say, doesn't ask for the tools again, but signing in does. Before the first state it is false.
  const isSignedIn = account?.isSignedIn === true;
  useEffect(() => {
    if (isSignedIn) void ask(kestro().request(IPC.accountTools, undefined).then(setTools));
  }, [isSignedIn, ask]);
  // Until a state has come, by answer or by event, there is nothing to say, not even that nobody
  // is signed in.
  if (!account) return null;
  return (
    <div className="chat-connect">
      <SignIn account={account} />
      {problem && <p role="alert">{problem}</p>}
      {isSignedIn && (
        <>
          <h3>{tr('Tools of Your Account')}</h3>
          <ul className="settings-list">
            {tools.map(row => (
              <ListedRow key={row.id} name={row.name} told={toolsText(row)} />
            ))}
          </ul>
        </>
      )}
    </div>
  );
}

/**
 * Servers and organizations can be chosen only where there is more than one. While a sign-in is
 * under way, its button gives way to a hint and a Cancel button, whose request doesn't go through
 * `ask`.
 */
function SignIn({ account }: { readonly account: AccountState }) {
  const { isSignedIn, email, organizations, organizationId, isOffline, servers, server } = account;
  // Separate from the page's own, so that a failed sign-in or switch is told here, and `isBusy`
  // doesn't react to the page loading its tools.
  const { ask, problem, isBusy } = useAsking();
  const request = (channel: typeof IPC.signInToAccount) => void ask(kestro().request(channel, undefined));
  // The address may be missing even when signed in; then the shorter sentence serves.
  const who = email ? tr('Signed in as {email}.', { email }) : tr('Signed in.');
  return (
    <>
      <p>{isSignedIn ? who : tr('With an account, its models, skills and connectors are here as well.')}</p>
      {servers.length > 1 && (
        <Select
          aria-label={tr('Server')}
          title={tr('You sign in to each server separately.')}
          value={server ?? ''}
          onChange={(_, { value }) => void ask(kestro().request(IPC.switchServer, { server: value }))}
        >
          {servers.map(name => (
            <option key={name} value={name}>
              {name}
            </option>
          ))}
        </Select>
      )}
      {isOffline && <p>{tr('The service can’t be reached right now.')}</p>}
      {organizations.length > 1 && (
        <Select
          aria-label={tr('Organization')}
          value={organizationId ?? ''}
          onChange={(_, { value }) =>
            void ask(kestro().request(IPC.switchOrganization, { organizationId: value }))
          }
        >
          {organizations.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </Select>
      )}
      {problem && <p role="alert">{problem}</p>}
      <div className="chat-buttons">
        {isSignedIn ? (
          <Button onClick={() => request(IPC.signOutOfAccount)}>{tr('Sign Out')}</Button>
        ) : isBusy ? (
          <>
            <span>{tr('Go on in your browser.')}</span>
            <Button onClick={() => void kestro().request(IPC.cancelAccountSignIn, undefined)}>
              {tr('Cancel')}
            </Button>
          </>
        ) : (
          <Button appearance="primary" onClick={() => request(IPC.signInToAccount)}>
            {tr('Sign In…')}
          </Button>
        )}
      </div>
    </>
  );
}

/**
 * A detail that comes with the row goes before the general text for its status.
 */
function toolsText({ status, tools, detail }: McpOverviewRow): string {
  if (detail) return detail;
  // The record must have an entry for each status, so a new status without a text fails the type
  // check. The count is left out only when it is undefined: 0 tools gives “Ready, with 0 tools”.
  const states: Readonly<Record<McpOverviewRow['status'], string>> = {
    ok: tools === undefined ? tr('Ready') : tr('Ready, with {count} tools', { count: tools }),
    'needs-auth': tr('Sign in to use it'),
    error: tr('Not working right now'),
    off: tr('Off'),
    checking: tr('Checking…'),
    unreachable: tr('Not reached'),
  };
  return states[status];
}
