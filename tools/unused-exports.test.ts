/*
 * Writes a small project into a temporary folder and checks that the search reports just the one
 * export nobody else takes. The other exports are each reached another way: a named import beside
 * a type, a test's import, a dynamic import, or a path in quotes within a tool.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, test } from 'node:test';
import { unusedExports } from './unused-exports.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-exports-'));
after(() => rmSync(folder, { recursive: true }));

test('what only its own file uses is found, and nothing that a file, a test or a tool takes', () => {
  const files = {
    'src/a.ts': 'export const taken = 1;\nexport const tested = 2;\nexport function own() {}\n',
    'src/b.ts': "import { type Shape, taken as one } from './a.ts';",
    'src/a.test.ts': "import { tested } from './a.ts';",
    'src/late.ts': 'export const late = 1;',
    'src/page.ts': 'export const started = 1;',
    'src/c.ts': "const load = () => import('./late.ts');",
    'tools/build.ts': "const entry = 'src/page.ts';",
  };
  for (const [file, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, file), text);
  }
  // Lines count from 0 here, so 2 is the third line of the file.
  assert.deepEqual(unusedExports(folder), [{ file: 'src/a.ts', name: 'own', line: 2 }]);
});
