// `npm run picture -- FILE [--page N] [--scale S] --out PNG`: shows a page of a document as a picture.
import { readFileSync, writeFileSync } from 'node:fs';
import { extname } from 'node:path';
import { parseArgs } from 'node:util';
import { renderScene } from '#main/canvas/render-scene.ts';
import { engines } from './engines.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    page: { type: 'string', default: '1' },
    scale: { type: 'string', default: '2' },
    out: { type: 'string' },
  },
});
const [file] = positionals;
/**
 * `Report.DOCX` gives `docx`. A name without an extension gives an empty key, which has no engine,
 * and ends in the usage line below.
 */
const engine = file && engines[extname(file).slice(1).toLowerCase()];
if (!file || !values.out || !engine) {
  console.error(
    `npm run picture -- FILE [--page N] [--scale S] --out PNG, for ${Object.keys(engines).join(', ')}`,
  );
  // 2 stands for a wrong call, 1 further down for a page that the document doesn't have.
  process.exit(2);
}

const page = Number(values.page);
const toScenes = await engine();
const scenes = await toScenes(readFileSync(file), page);
/**
 * Page 0, a fraction or something that isn't a number finds no scene either, so the check below
 * catches them all.
 */
const scene = scenes[page - 1];
if (!scene) {
  console.error(`${file} has ${scenes.length} pages`);
  process.exit(1);
}
writeFileSync(values.out, await renderScene(scene, Number(values.scale), '#ffffff'));
for (const { code, message } of scene.diagnostics) console.log(`${code}: ${message}`);
console.log(
  `page ${page} of ${scenes.length}, ${scene.width} × ${scene.height}, ${scene.primitives.length} primitives`,
);
