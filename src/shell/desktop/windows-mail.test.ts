/*
 * Checks how the Windows mail helper judges the program it starts, with small shell scripts in
 * PowerShell's place. Each case writes a script to the path that windowsMailCommand names, runs
 * the helper and compares its answer. All cases share the folder, the command path and the file
 * that the first one writes.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { attachWithWindowsMail, windowsMailCommand } from './windows-mail.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-mail-'));
after(() => rmSync(folder, { recursive: true }));
// Here the command's path is the name of a file in the current folder.
process.chdir(folder);
/**
 * SystemRoot decides where the command is looked for, so this leads it to the scripts written
 * below.
 */
const env = { ...process.env, SystemRoot: join(folder, 'Windows') };

const skip = process.platform === 'win32' && 'a stand-in for the program needs another system';

test('a message that stays open counts as handed over, one that never comes is given up', {
  skip,
}, async () => {
  const given = join(folder, 'given');
  const subject = "Offer'; Remove-Item * #.docx";
  const { command, args } = windowsMailCommand('C:\\copy.docx', subject, env);
  // The last argument is the encoded script, and the subject must not appear in that code.
  assert.ok(!Buffer.from(args.at(-1)!, 'base64').toString('utf16le').includes('Offer'));

  // Script, expected answer and shortened times. In turn: mark and exit 0, mark and exit 1 before
  // settling, mark and still open after 20 ms, and no mark within 20 ms. With exec, sleep replaces
  // the shell, so that a kill reaches it directly.
  const cases: [string, boolean, { settleMs?: number; timeoutMs?: number }][] = [
    [
      `printf '%s\\n' "$KESTRO_SEND_FILE" "$KESTRO_SEND_SUBJECT" > '${given}'; echo KESTRO-MAPI-CALL`,
      true,
      {},
    ],
    ['echo KESTRO-MAPI-CALL; exit 1', false, {}],
    ['echo KESTRO-MAPI-CALL; exec sleep 20', true, { settleMs: 20 }],
    ['exec sleep 20', false, { timeoutMs: 20 }],
  ];
  for (const [script, expected, times] of cases) {
    writeFileSync(command, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
    const isAttached = await attachWithWindowsMail('C:\\copy.docx', subject, { ...times, env });
    assert.equal(isAttached, expected, script);
  }
  // Quote, semicolon and star arrive unchanged through the environment.
  assert.equal(readFileSync(given, 'utf8'), `C:\\copy.docx\n${subject}\n`);
  rmSync(command);
  // A command that can't be started answers false instead of rejecting.
  assert.equal(await attachWithWindowsMail('a', 'b', { env }), false);
});
