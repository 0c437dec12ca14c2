import assert from 'node:assert/strict';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { testFolder } from '#test-support/test-folder.ts';
import { SettingsFile } from './settings-file.ts';

test('damaged settings are set aside, and no change writes over them', async () => {
  const folder = testFolder('settings');
  const file = join(folder, 'settings.json');
  assert.equal(new SettingsFile(folder).damaged, undefined);
  for (const damaged of ['{"userName": "An', '[]']) {
    writeFileSync(file, damaged);
    const settings = new SettingsFile(folder);
    assert.equal(readFileSync(settings.damaged!, 'utf8'), damaged);
    await settings.change({ autoSave: true });
    assert.equal(new SettingsFile(folder).current.autoSave, true);
  }
  assert.equal(readdirSync(folder).length, 3);
});
