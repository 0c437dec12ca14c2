// `node tools/word/read-documents.ts [--full] FOLDER…`: reads every Word document below the folders and prints those that fail,
// the longest slice (processor time, so that other programs don't count), and how long all took. With `--full` a line
// for each document. With `--cold` each document gets a process of its own, as after a start of the application. One
// that held it for more than 16 ms is read again, up to five times, and the best counts: other programs only ever add.
import { execFileSync } from 'node:child_process';
import { openSync, readdirSync, readFileSync, readSync } from 'node:fs';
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

if (args.includes('--cold')) {
  const tool = process.argv[1]!;
  const held = (file: string) =>
    Number(
      /longest slice ([\d.]+)/.exec(execFileSync(process.execPath, [tool, file], { encoding: 'utf8' }))![1],
    );
  const best = files.map(file => {
    let ms = held(file);
    for (let again = 0; ms > 16 && again < 4; again++) ms = Math.min(ms, held(file));
    return { ms, file };
  });
  best.sort((a, b) => b.ms - a.ms);
  for (const { ms, file } of best.slice(0, 8))
    console.log(`${ms.toFixed(1)} ms held by ${file.split('/').at(-1)}`);
  console.log(
    `${best.filter(({ ms }) => ms <= 16).length} of ${best.length} documents never held it for more than 16 ms`,
  );
  process.exit();
}

/** Milliseconds that this thread has really run: Linux tells them exactly, Node.js in steps of several. */
const worked = (() => {
  try {
    const file = openSync('/proc/thread-self/schedstat', 'r');
    const text = Buffer.alloc(64);
    return () => Number(text.toString('latin1', 0, readSync(file, text, 0, 64, 0)).split(' ')[0]) / 1e6;
  } catch {
    return () => process.threadCpuUsage().user / 1000;
  }
})();

let read = 0;
let total = 0;
let longest = { ms: 0, file: '' };
for (const file of files) {
  const start = performance.now();
  let since = worked();
  let held = 0;
  const note = () => {
    held = Math.max(held, worked() - since);
  };
  const rest = () => {
    note();
    return new Promise<void>(done =>
      setImmediate(() => {
        since = worked();
        done();
      }),
    );
  };
  try {
    const model = await parseDocxAsync(readFileSync(file), { yield: rest, budgetMs: 5 });
    note();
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
