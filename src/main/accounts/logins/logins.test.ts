/*
 * These tests check how the sign-ins of Claude and Codex are found, named and explained to the
 * person, and how child programs are run. They share one temporary folder that serves as the home
 * folder, and the first hook fills it and changes the environment of the whole process before any
 * test runs. Claude profiles are judged by a small shell script that answers in the program's
 * place, Codex profiles by the files in their folders. What is found then goes through `CliLogins`
 * and `loginProblem`, so choosing a profile and explaining a missing one are covered too.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { loginProblem } from '#main/accounts/providers/login-problem.ts';
import { claudeProfileEnv, findClaudeLogins } from './claude-logins.ts';
import { CliLogins } from './cli-logins.ts';
import { chatgptIdentity, findCodexLogins } from './codex-logins.ts';
import { execFileOffMain } from './exec-off-main.ts';

const home = mkdtempSync(join(tmpdir(), 'kestro-logins-'));
const elsewhere = join(home, 'elsewhere');
before(() => {
  // `.claude` and `.claude-empty` stay empty while `.claude-work` gets a settings file, which lets
  // the tests tell a used profile from a bare folder.
  for (const name of ['.claude', '.claude-work', '.claude-empty', '.codex', '.codex-key', 'elsewhere'])
    mkdirSync(join(home, name));
  writeFileSync(join(home, '.claude-work/settings.json'), '{}');
  const claims = { email: 'eve@example.com', 'https://api.openai.com/auth': { chatgpt_plan_type: 'plus' } };
  // A token has three parts split by dots, with the claims as base64url JSON in the middle, so the
  // outer two can be filler.
  const idToken = `x.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.x`;
  writeFileSync(join(home, '.codex/auth.json'), JSON.stringify({ tokens: { id_token: idToken } }));
  writeFileSync(join(home, '.codex-key/auth.json'), '{"OPENAI_API_KEY":"k"}');
  process.env.HOME = home;
  // The name `elsewhere` doesn't start with `.claude`, so this folder can be found only through
  // the variable.
  process.env.CLAUDE_CONFIG_DIR = elsewhere;
  delete process.env.CODEX_HOME;
});
after(() => rmSync(home, { recursive: true, force: true }));

/** Answers as Claude's program does: signed out, it ends with a code and says so all the same. */
const claude = `#!/bin/sh
case "$CLAUDE_CONFIG_DIR" in
*work) echo '{"loggedIn":true,"authMethod":"claude.ai","email":"eve@example.com","subscriptionType":"max"}';;
*elsewhere) echo broken;;
*) echo '{"loggedIn":false}'; exit 1;;
esac`;

test('Claude’s own program tells which profiles are signed in', async () => {
  const program = join(home, 'claude');
  writeFileSync(program, claude, { mode: 0o755 });
  const told = (await findClaudeLogins(program)).map(({ name, plan, problem }) => [name, plan, problem]);
  // For `.claude` the variable is left out, so the script takes its last case and exits with 1,
  // yet its answer still counts. `work` turns `max` into `Max`, and `broken` isn't JSON, hence the
  // third problem. `.claude-empty` must not appear.
  assert.deepEqual(told, [
    ['default', null, 'Not signed in to Claude Code.'],
    ['work', 'Max', null],
    ['elsewhere', null, 'Claude Code couldn’t be started to check this profile.'],
  ]);
  const unchecked = await findClaudeLogins(undefined);
  assert.ok(unchecked.every(({ isUnchecked }) => isUnchecked));
  const names = unchecked.map(({ name }) => name);
  assert.ok(names.includes('work') && !names.includes('default'), 'an empty folder tells of no login');
});

test('nothing of the person’s terminal reaches a profile', () => {
  const from = {
    ANTHROPIC_API_KEY: 'k',
    CLAUDE_CODE_USE_BEDROCK: '1',
    CLAUDE_CONFIG_DIR: '/x',
    PATH: '/bin',
  };
  // The default folder is expressed by setting no variable at all, and any other folder by its own
  // path. The `/x` of the terminal is dropped in both cases.
  assert.deepEqual(claudeProfileEnv(join(home, '.claude'), from), { PATH: '/bin' });
  assert.deepEqual(claudeProfileEnv('/work', from), { PATH: '/bin', CLAUDE_CONFIG_DIR: '/work' });
});

test('Codex logins are read from their folders, and the default profile goes first', async () => {
  const logins = await findCodexLogins();
  assert.deepEqual(
    logins.map(({ name, email, plan, billing }) => [name, email, plan, billing]),
    [
      ['default', 'eve@example.com', 'Plus', 'subscription'],
      ['key', null, null, 'api'],
    ],
  );
  assert.deepEqual(chatgptIdentity('odd'), { email: null, plan: null });
  const found = new CliLogins(
    () => undefined,
    () => {},
  );
  await found.refreshLogins();
  assert.equal(found.chosenLogin('openai', undefined), join(home, '.codex'));
  // A chosen folder that no longer exists is kept and not swapped for the default, so that
  // `loginProblem` can name it.
  assert.equal(found.chosenLogin('openai', '/gone'), '/gone');
  assert.match(loginProblem('openai', '/gone', found.loginsOf('openai'))!, /profile \/gone is gone/);
  assert.match(loginProblem('claude', undefined, [])!, /Run `claude auth login` in Terminal/);
});

test('programs run beside the main thread, and each tells how it ended', async () => {
  const run = (code: string, timeout = 5000) =>
    execFileOffMain(process.execPath, ['-e', code], { timeout, env: { NAME: 'value' } });
  // `Promise.all` would reject if one run did, so this also shows that failures come back as a
  // value with `error`. `slow` would need 9000 ms but gets 300, and `bad` keeps its output despite
  // exit code 3.
  const [good, bad, slow, none] = await Promise.all([
    run('console.log(process.env.NAME)'),
    run('console.log(1); process.exit(3)'),
    run('setTimeout(() => {}, 9000)', 300),
    execFileOffMain('/no/such/program', []),
  ]);
  assert.deepEqual(good, { stdout: 'value\n' });
  assert.equal(bad.stdout, '1\n');
  for (const { error } of [bad, slow, none]) assert.ok(error);
});
