/*
 * Runs `forbiddenImports` on small made-up sources, so no file has to exist at the paths given.
 * The path decides the layer and the room, and the source supplies the imports. Each case compares
 * only whether the list of complaints is empty, not what it says.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { forbiddenImports } from '#tools/layers.ts';

/**
 * In `docx` the room `read` has place 2 and `edit` place 5, so `edit` may import from `read` but
 * not the reverse. A file beside the rooms stands above them all. In `xlsx` the longest matching
 * room counts: `formula/values` lies below `functions`, `formula` above it. An unlisted room is
 * reported even when nothing is imported.
 */
const cases: readonly [file: string, source: string, allowed: boolean][] = [
  ['engine/docx/read/a.ts', "import { b } from '#core/xml/b.ts';", true],
  ['engine/docx/edit/a.ts', "import { b } from '#docx/read/b.ts';", true],
  ['engine/docx/read/a.ts', "import { b } from '#docx/edit/b.ts';", false],
  ['engine/docx/a.ts', "import { b } from './edit/b.ts';", true],
  ['engine/docx/read/a.ts', "import { b } from '#docx/b.ts';", false],
  ['engine/xlsx/functions/a.ts', "import { b } from '#xlsx/formula/values/b.ts';", true],
  ['engine/xlsx/functions/a.ts', "import { b } from '#xlsx/formula/parser/b.ts';", false],
  ['engine/docx/unheard-of/a.ts', '', false],
  ['src/shell/desktop/a.ts', "import type { Shell } from '#shell/shell.ts';", true],
  ['src/shell/shell.ts', "import { b } from './desktop/b.ts';", false],
  ['src/shell/create-shell.ts', "import { b } from './desktop/b.ts';", true],
  ['engine/core/a.ts', "import { b } from '#docx/b.ts';", false],
  ['engine/docx/a.ts', "import type {\n  B,\n} from '#xlsx/b.ts';", false],
  ['engine/docx/a.ts', "const late = () => import('#pages/b.ts');", false],
  ['engine/xlsx/a.ts', "export { b } from '#render/b.ts';", false],
  ['src/pages/word/a.tsx', "import '#pages/workbench/b.ts';", false],
  ['src/pages/workbench/a.tsx', "import { b } from '#pages/word/b.ts';", true],
  ['src/main/a.ts', "import { b } from '#pages/b.ts';", false],
  ['src/main/a.ts', "import { b } from '#render/b.ts';", true],
  ['src/main/a.ts', "import { b } from '#unknown/b.ts';", false],
];

test('a file imports from its own layer, from those below it, and from rooms below its own', () => {
  for (const [file, source, allowed] of cases) {
    assert.equal(forbiddenImports(file, source).length === 0, allowed, `${file}: ${source}`);
  }
});
