import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { SettingsFile } from '#main/files/stores/settings-file.ts';
import { readChange } from '#shared/settings.ts';
import { userNameOf } from './user-name.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-name-'));
after(() => rmSync(folder, { recursive: true, force: true }));

test('a chosen name outlives the application, and an empty one gives back the account’s', async () => {
  for (const [typed, name] of [
    ['  Ann\tLee \n', 'Ann Lee'],
    [' ', userInfo().username],
  ] as const) {
    await new SettingsFile(folder).change(readChange({ userName: typed }));
    assert.equal(userNameOf(new SettingsFile(folder)), name);
  }
});
