// `node tools/word/read-documents.ts [--full] FOLDER…`: reads every Word document below the folders and prints those that fail,
// the longest slice (processor time, so that other programs don't count), and how long all took. With `--full` a line for each document.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseDocxAsync } from '#docx/read/open-document.ts';

const args = process.argv.slice(2);
const full = args.includes('--full');
const files = args
  .filter(arg => !arg.startsWith('--'))
  .flatMap(folder =>
    /\.\w+$/.test(folder)
      ? [folder]
      : readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(name => join(folder, name)),
  )
  .filter(file => /\.(docx|docm|dotx|dotm)$/i.test(file));

const worked = () => {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
};

let read = 0;
let total = 0;
let longest = { ms: 0, file: '' };
for (const file of files) {
  const start = performance.now();
  let since = worked();
  let held = 0;
  const rest = () => {
    held = Math.max(held, worked() - since);
    return new Promise<void>(done =>
      setImmediate(() => {
        since = worked();
        done();
      }),
    );
  };
  try {
    const model = await parseDocxAsync(readFileSync(file), { yield: rest });
    held = Math.max(held, worked() - since);
    read++;
    const said = [...new Set(model.diagnostics.map(each => each.message))].slice(0, 4);
    if (full) {
      const { blocks, notes, comments, images, textBoxes } = model;
      console.log(
        file.split('/').at(-1),
        `${blocks.length} blocks, ${notes.length} notes, ${comments.length} comments, ${images.length} images, ${textBoxes.length} boxes`,
        said.join(' | '),
      );
    }
  } catch (error) {
    const { name, message, stack } = error as Error;
    console.log(`✖ ${file.split('/').at(-1)}: ${name}: ${message}`);
    if (!/Error$/.test(name) || name === 'TypeError' || name === 'RangeError') console.log(stack);
  }
  const ms = performance.now() - start;
  total += ms;
  if (held > longest.ms) longest = { ms: held, file };
  if (held > 16) console.log(`  ${held.toFixed(0)} ms held by ${file.split('/').at(-1)}`);
}
console.log(
  `${read} of ${files.length} read in ${total.toFixed(0)} ms; longest slice ${longest.ms.toFixed(1)} ms (${longest.file})`,
);
