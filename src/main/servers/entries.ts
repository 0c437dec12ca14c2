// What belongs to the entry of a server: its name, its secrets, and what tells two entries apart.
import {
  type McpServerEntry,
  type RemoteServer,
  SECRET_MASK,
  type ServerInput,
  type ServerSignIn,
} from '#shared/agent/servers.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Tools are named `mcp__SERVER__TOOL`, and services take 64 letters of a name. */
const longestName = 24;
/** The application's own endpoints have these. */
const ownNames: ReadonlySet<string> = new Set(['kestro', 'connectors']);

export type Secrets = Readonly<Record<string, string>>;

/** Letters, digits and hyphens; empty when nothing of the name can stay. */
export const mcpServerName = (name: string): string =>
  name
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/[^A-Za-z0-9]+/g, '-')
    .slice(0, longestName)
    .replace(/^-+|-+$/g, '');

/** Why the name can't be taken, in a sentence; nothing when it can. */
export function mcpNameProblem(name: string, others: readonly string[]): string | undefined {
  const isSame = (other: string) => other.toLowerCase() === name.toLowerCase();
  if (!name) return tr('Give the server a name with letters or digits.');
  if (ownNames.has(name.toLowerCase())) return tr('kestro itself uses this name. Choose another one.');
  return others.some(isSame) ? tr('There is a server of this name. Choose another one.') : undefined;
}

type Remote = { readonly type: RemoteServer['type'] };

export const isRemote = <Entry extends ServerInput>(server: Entry): server is Extract<Entry, Remote> =>
  server.type !== 'stdio';

/** The values of variables or headers. */
export const secretsOf = (server: ServerInput): Secrets =>
  server.type === 'stdio' ? server.env : server.headers;

export const clientSecretOf = (server: ServerInput): string | undefined =>
  isRemote(server) ? server.oauth?.clientSecret : undefined;

export function withSecrets(server: McpServerEntry, secrets: Secrets, clientSecret?: string): McpServerEntry {
  if (!isRemote(server)) return { ...server, env: secrets };
  const { clientSecret: _, ...signIn } = server.oauth ?? {};
  const oauth: ServerSignIn = { ...signIn, ...(clientSecret && { clientSecret }) };
  return { ...server, headers: secrets, ...(server.oauth && { oauth }) };
}

const each = (secrets: Secrets, value: (name: string) => string): Secrets =>
  Object.fromEntries(Object.keys(secrets).map(name => [name, value(name)]));

/** As the list's file holds it: the names of secrets stay. */
export const withoutSecrets = (server: McpServerEntry): McpServerEntry =>
  withSecrets(
    server,
    each(secretsOf(server), () => ''),
  );

/** As pages get it. */
export const masked = (server: McpServerEntry): McpServerEntry =>
  withSecrets(
    server,
    each(secretsOf(server), () => SECRET_MASK),
    clientSecretOf(server) && SECRET_MASK,
  );

/** Puts the kept values in the place of masks; fails where there is none. */
export function unmask(server: McpServerEntry, earlier: McpServerEntry | undefined): McpServerEntry {
  const typed = secretsOf(server);
  const kept = earlier ? secretsOf(earlier) : {};
  const secrets = each(typed, name => {
    if (typed[name] !== SECRET_MASK) return typed[name]!;
    if (Object.hasOwn(kept, name)) return kept[name]!;
    throw new UserFacingError(tr('Enter the value of "{key}" again.', { key: name }));
  });
  let clientSecret = clientSecretOf(server);
  if (clientSecret === SECRET_MASK) {
    clientSecret = earlier && clientSecretOf(earlier);
    if (!clientSecret) throw new UserFacingError(tr('Enter the client secret again.'));
  }
  return withSecrets(server, secrets, clientSecret?.trim());
}

const sorted = (record: Secrets) => Object.entries(record).sort(([one], [other]) => (one < other ? -1 : 1));

/** What decides how the server is reached: another key is another connection. */
export const connectionKey = (server: McpServerEntry): string =>
  JSON.stringify(
    isRemote(server)
      ? [server.type, server.url, sorted(server.headers), server.oauth]
      : [server.command, server.args, sorted(server.env), ...(server.startsInProject ? ['in project'] : [])],
  );

/** What a sign-in was made for. */
export function signInKey(server: McpServerEntry): string {
  if (!isRemote(server) || !server.oauth) return '';
  const { clientId, clientSecret } = server.oauth;
  return JSON.stringify([server.url, clientId, clientSecret]);
}
