// What a server's form asks for, and the entry that it stands for.
import type { FormGroup, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import type { McpServerEntry, ServerInput } from '#shared/agent/servers.ts';
import { tr } from '#types/tr.ts';
import { joinCommand, pairsIn, pairsText, splitCommand } from './command-line.ts';

const isLocal = ({ type }: FormValues) => type === 'stdio';
const isRemote = (values: FormValues) => !isLocal(values);
const signsIn = (values: FormValues) => isRemote(values) && values.oauth === true;

export function serverGroups(server: McpServerEntry | undefined): readonly FormGroup[] {
  const local = server?.type === 'stdio' ? server : undefined;
  const remote = server && server.type !== 'stdio' ? server : undefined;
  const text = (id: string, label: string, value: string) =>
    ({ id, label, value, kind: 'text', isWide: true }) as const;
  return [
    {
      fields: [
        { id: 'name', label: tr('Name'), kind: 'text', value: server?.name ?? '' },
        {
          id: 'type',
          label: tr('Connection'),
          kind: 'choice',
          value: server?.type ?? 'http',
          choices: [
            { value: 'http', label: tr('Address on the web (HTTP)') },
            { value: 'sse', label: tr('Address on the web (SSE)') },
            { value: 'stdio', label: tr('Program on this computer') },
          ],
        },
        {
          ...text(
            'command',
            tr('Command with its arguments'),
            local ? joinCommand([local.command, ...local.args]) : '',
          ),
          when: isLocal,
        },
        {
          ...text('env', tr('Variables, one a line: NAME=value'), pairsText(local?.env ?? {}, '=')),
          lines: 3,
          optional: true,
          when: isLocal,
        },
        {
          id: 'startsInProject',
          label: tr('Start it in the project’s folder, where it may run code that lies there'),
          kind: 'switch',
          value: local?.startsInProject === true,
          when: isLocal,
        },
        { ...text('url', tr('Address'), remote?.url ?? ''), when: isRemote },
        {
          ...text('headers', tr('Headers, one a line: Name: value'), pairsText(remote?.headers ?? {}, ': ')),
          lines: 3,
          optional: true,
          when: isRemote,
        },
        {
          id: 'oauth',
          label: tr('I sign in to it in my browser (OAuth)'),
          kind: 'switch',
          value: remote?.oauth !== undefined,
          when: isRemote,
        },
      ],
    },
    {
      label: tr('Sign-in options'),
      fields: (
        [
          ['clientId', tr('Client ID, if its admin gave you one')],
          ['clientSecret', tr('Client secret')],
          ['scopes', tr('Scopes, separated by blanks')],
        ] as const
      ).map(([id, label]) => ({
        ...text(id, label, remote?.oauth?.[id] ?? ''),
        optional: true,
        when: signsIn,
      })),
    },
  ];
}

export function serverFrom(values: FormValues, server: McpServerEntry | undefined): ServerInput {
  const said = (id: string) => String(values[id] ?? '').trim();
  const named = { ...(server && { id: server.id }), name: said('name'), enabled: server?.enabled ?? true };
  if (isLocal(values)) {
    const [command = '', ...args] = splitCommand(said('command'));
    const startsInProject = values.startsInProject === true;
    return {
      ...named,
      type: 'stdio',
      command,
      args,
      env: pairsIn(said('env'), '='),
      ...(startsInProject && { startsInProject }),
    };
  }
  const signIn = (['clientId', 'clientSecret', 'scopes'] as const).flatMap(id =>
    said(id) ? [[id, said(id)] as const] : [],
  );
  return {
    ...named,
    type: values.type === 'sse' ? 'sse' : 'http',
    url: said('url'),
    headers: pairsIn(said('headers'), ':'),
    ...(signsIn(values) && { oauth: Object.fromEntries(signIn) }),
  };
}
