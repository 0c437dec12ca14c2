// `node tools/unused-exports.ts [--mend]` lists functions and values that are exported and used in their own file alone: an
// interface says what others may use, and nothing else. With `--mend` the word goes from those lines.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { root } from './install.mjs';

interface Export {
  readonly file: string;
  readonly name: string;
  readonly line: number;
}

const declared = /^export (?:abstract |async )?(?:function\*?|const|class) ([\w$]+)/;
const imported =
  /(?:import|export)\s+(?:type\s+)?(?:([\w$]+)\s*,?\s*)?(?:\{([^}]*)\}|\*\s+as\s+[\w$]+)?\s*from\s*'([^']+)'/g;
const loaded = /import\(\s*'([^']+)'\s*\)/g;
/** Tools name the sources that they build or start. */
const built = /'((?:engine|src)\/[^']+\.tsx?)'/g;

/** In the sources of `folder`, tests aside: what only a test uses is there for it. */
export function unusedExports(folder: string = root): readonly Export[] {
  const files = globSync('{engine,src,tools,test-support}/**/*.{ts,tsx,mjs}', { cwd: folder }).sort();
  const used = new Map<string, Set<string>>();
  const wholly = new Set<string>();
  for (const file of files) {
    const text = readFileSync(join(folder, file), 'utf8');
    for (const [, , names, from] of text.matchAll(imported)) {
      const target = targetOf(folder, file, from!);
      if (!target) continue;
      if (names === undefined) wholly.add(target);
      const known = used.get(target) ?? new Set();
      for (const name of names?.split(',') ?? [])
        known.add(
          name
            .trim()
            .replace(/^type /, '')
            .split(/\s+as\s+/)[0]!,
        );
      used.set(target, known);
    }
    for (const [, from] of text.matchAll(loaded)) wholly.add(targetOf(folder, file, from!) ?? '');
    if (file.startsWith('tools/')) for (const [, source] of text.matchAll(built)) wholly.add(source!);
  }
  return files
    .filter(file => !/\.test\.ts$/.test(file) && !wholly.has(file))
    .flatMap(file => {
      const lines = readFileSync(join(folder, file), 'utf8').split('\n');
      return lines.flatMap((text, at) => {
        const name = declared.exec(text)?.[1];
        return name && !used.get(file)?.has(name) ? [{ file, name, line: at }] : [];
      });
    });
}

/** As package.json has them: `#core/*` and the folder that it means. */
const aliases = new Map(
  Object.entries<string>(JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')).imports).map(
    ([alias, place]) => [alias.replace('/*', ''), place.replace('/*', '')],
  ),
);

function targetOf(folder: string, file: string, from: string): string | undefined {
  if (from.startsWith('.')) return relative(folder, resolve(folder, dirname(file), from));
  const [alias, ...path] = from.split('/');
  const place = aliases.get(alias!);
  return place && join(place, ...path);
}

if (import.meta.main) {
  const found = unusedExports();
  for (const { file, name, line } of found) console.log(`${file}:${line + 1} ${name}`);
  const mends = process.argv.includes('--mend');
  process.exitCode = found.length > 0 && !mends ? 1 : 0;
  if (mends)
    for (const [file, exports] of Map.groupBy(found, each => each.file)) {
      const lines = readFileSync(join(root, file), 'utf8').split('\n');
      for (const { line } of exports) lines[line] = lines[line]!.replace(/^export /, '');
      writeFileSync(join(root, file), lines.join('\n'));
    }
}
