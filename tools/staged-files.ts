// Format, lint and layers of the files that are about to be committed; seconds, where `npm run check` takes minutes.
import { execFileSync, spawnSync } from 'node:child_process';
import { resolve } from 'node:path';
import { root } from './install.mjs';
import { forbiddenImports } from './layers.ts';

const git = (...asked: readonly string[]) => execFileSync('git', asked, { cwd: root, encoding: 'utf8' });
const staged = git('diff', '--cached', '--name-only', '--diff-filter=ACMR', '-z').split('\0').filter(Boolean);

if (staged.length > 0) {
  const biome = resolve(root, 'node_modules/.bin/biome');
  const options = ['check', '--no-errors-on-unmatched'];
  const looked = spawnSync(biome, [...options, ...staged], { cwd: root, stdio: 'inherit' });
  const misplaced = staged
    .filter(file => /\.tsx?$/.test(file) && !file.endsWith('.test.ts'))
    // As it will be committed, whatever else stands in the file by now.
    .flatMap(file => forbiddenImports(file, git('show', `:${file}`)));
  if (misplaced.length > 0) console.error(misplaced.join('\n'));
  process.exitCode = looked.status === 0 && misplaced.length === 0 ? 0 : 1;
}
