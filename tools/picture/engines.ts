// Where each engine hooks in: the bytes of a document become scenes, one for each page, sheet or slide.
import type { Scene } from '#types/scene.ts';

/** Lays out the pages of a document; `page` is the only one that will be looked at, counted from 1. */
export type ToScenes = (bytes: Uint8Array, page: number) => Promise<readonly Scene[]> | readonly Scene[];

const json = async (): Promise<ToScenes> => bytes => {
  const scenes = JSON.parse(new TextDecoder().decode(bytes));
  return Array.isArray(scenes) ? scenes : [scenes];
};

async function word(): Promise<ToScenes> {
  const { parseDocx } = await import('#docx/read/open-document.ts');
  const { layoutDocument } = await import('#docx/layout/word-pages.ts');
  const { nodeMeasurer } = await import('#main/canvas/measurer.ts');
  const { readyHyphenation } = await import('#docx/layout/text/hyphenation.ts');
  return async bytes => {
    const doc = parseDocx(bytes);
    await readyHyphenation(doc);
    return layoutDocument(doc, nodeMeasurer());
  };
}

const slides = async () => (await import('./slide-scenes.ts')).slideScenes;
const sheets = async () => (await import('./sheet-scenes.ts')).sheetScenes;

/** By file extension. An engine is loaded only when a file asks for it, so that none breaks another. */
export const engines: Readonly<Record<string, () => Promise<ToScenes>>> = {
  json,
  ...Object.fromEntries(['docx', 'docm', 'dotx', 'dotm'].map(ending => [ending, word])),
  ...Object.fromEntries(['pptx', 'pptm', 'potx', 'potm', 'ppsx', 'ppsm'].map(ending => [ending, slides])),
  ...Object.fromEntries(['xlsx', 'xlsm', 'xltx', 'xltm'].map(ending => [ending, sheets])),
};
