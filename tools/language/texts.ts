// The texts that the sources give to `tr`.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { argumentWords } from '#pages/sheet/typing/function-help.ts';
import { root } from '#tools/install.mjs';
import { functionRecords } from '#xlsx/functions/registry.ts';

/**
 * Finds only a plain literal as the first argument. A template with an unescaped `$` doesn't
 * match, so a text put together at run time stays unknown here.
 */
const literal = /\btr\(\s*('(?:[^'\\\n]|\\.)*'|"(?:[^"\\\n]|\\.)*"|`(?:[^`\\$]|\\.)*`)\s*[,)]/g;

/** Each text with the first file that has it. */
export function usedTexts(): ReadonlyMap<string, string> {
  const texts = new Map<string, string>();
  const files = globSync(['engine/**/*.ts', 'src/**/*.{ts,tsx}'], { cwd: root, exclude: ['**/*.test.ts'] });
  // Sorted, so that the file named for a text doesn't depend on the order of the folder listing.
  for (const file of files.sort()) {
    for (const [, quoted = ''] of readFileSync(join(root, file), 'utf8').matchAll(literal)) {
      const text = textIn(quoted);
      if (!texts.has(text)) texts.set(text, file);
    }
  }
  // These texts come from data, not from a literal in a `tr` call, and would otherwise count as
  // unused.
  const purposes = [...functionRecords.values()].map(({ purpose }) => purpose);
  for (const text of [...purposes, ...argumentWords])
    if (!texts.has(text)) texts.set(text, 'engine/xlsx/functions');
  return texts;
}

const textIn = (quoted: string) =>
  quoted.slice(1, -1).replace(/\\(.)/g, (_, sign: string) => (sign === 'n' ? '\n' : sign));
