// Why a login of another program can't be used, and what to do.
import type { LoginRecord } from '#shared/channels/agent/models.ts';
import { tr } from '#types/tr.ts';

/**
 * `variable` is what points each program at a profile folder other than its default one.
 */
const programs = {
  claude: { cli: 'Claude Code', command: 'claude auth login', variable: 'CLAUDE_CONFIG_DIR' },
  openai: { cli: 'Codex', command: 'codex login', variable: 'CODEX_HOME' },
} as const;

/**
 * Null means that the login can be used. The cases go from nothing found, through a chosen profile
 * that is gone, to one that is there but not signed in.
 */
export function loginProblem(
  provider: keyof typeof programs,
  chosen: string | undefined,
  logins: readonly LoginRecord[],
): string | null {
  const { cli, command, variable } = programs[provider];
  if (chosen === undefined)
    return tr('No {cli} login found on this computer. Run `{command}` in Terminal, then check again.', {
      cli,
      command,
    });
  const login = logins.find(({ id }) => id === chosen);
  if (!login) return tr('The {cli} profile {id} is gone. Pick another one.', { cli, id: chosen });
  if (login.signedIn) return null;
  // A specific problem, such as a program that couldn't be started, is passed on as it is. A plain
  // "Not signed in" gives way to the fuller advice below.
  if (login.problem && !login.problem.startsWith(tr('Not signed in'))) return login.problem;
  const { name, folder } = login;
  // Any other profile needs the variable in the command, or the person would sign in to the
  // default one instead.
  return name === 'default'
    ? tr('The {cli} profile “{name}” isn’t signed in. Run `{command}` in Terminal, then check again.', {
        cli,
        name,
        command,
      })
    : tr(
        'The {cli} profile “{name}” isn’t signed in. Run `{command}` in Terminal with {variable}={folder}, then check again.',
        {
          cli,
          name,
          command,
          variable,
          folder,
        },
      );
}
