// The styles, theme and lists that new Word documents start with, as the person last kept them.
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { strToU8 } from 'fflate';
import { create, remove } from '#core/lossless/edit.ts';
import { parentOf, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readJsonState } from '#main/files/stores/json-state.ts';

/** Each value is the whole text of that part. */
export interface WordDesignDefaults {
  readonly styles: string;
  readonly theme?: string;
  readonly numbering?: string;
}

const longestRecord = 8 * 1024 * 1024;
const pathIn = (folder: string) => join(folder, 'word-design.json');

const hasRoot = (xml: unknown, root: string): boolean => {
  try {
    return typeof xml === 'string' && parseXmlText(xml).name === root;
  } catch {
    return false;
  }
};

/** Damaged XML would go into every new document. */
function isWordDesignDefaults(value: unknown): value is WordDesignDefaults {
  if (typeof value !== 'object' || value === null) return false;
  const { styles, theme, numbering } = value as Partial<WordDesignDefaults>;
  return (
    hasRoot(styles, 'styles') &&
    (theme === undefined || hasRoot(theme, 'theme')) &&
    (numbering === undefined || hasRoot(numbering, 'numbering'))
  );
}

export async function saveWordDesignDefaults(value: unknown, folder: string): Promise<void> {
  if (!isWordDesignDefaults(value)) throw new Error('Not a Word style set and theme');
  const { styles, theme, numbering } = value;
  const text = JSON.stringify({ styles, theme, numbering });
  if (text.length > longestRecord) throw new Error('The style set is too large to keep');
  await writeAtomically(pathIn(folder), text);
}

/** The blank with the kept design. A design that no longer fits is dropped: a new document always opens. */
export async function withWordDesignDefaults(blank: Uint8Array, folder: string): Promise<Uint8Array> {
  const defaults = await readJsonState(pathIn(folder), isWordDesignDefaults);
  if (!defaults) return blank;
  try {
    return applyWordDesignDefaults(blank, defaults);
  } catch (error) {
    console.error("[word-design-defaults] dropping defaults that can't be applied", error);
    await rm(pathIn(folder), { force: true });
    return blank;
  }
}

/** The design replaces the parts of the document; a part that the document lacks stays away. */
function applyWordDesignDefaults(docx: Uint8Array, defaults: WordDesignDefaults): Uint8Array {
  const document = new OfficePackage(docx);
  const main = document.related('', 'officeDocument');
  if (!main) throw new Error('The document has no main part');
  const replace = (kind: string, xml: string | undefined) => {
    const part = xml === undefined ? undefined : document.related(main, kind);
    if (part !== undefined) document.replacePart(part, strToU8(xml!));
    return part !== undefined;
  };
  const bringsLists = replace('numbering', defaults.numbering && withoutPictures(defaults.numbering));
  replace('styles', bringsLists ? defaults.styles : withoutLists(defaults.styles));
  replace('theme', defaults.theme && withoutPictures(defaults.theme));
  return document.toBytesView();
}

/** Pictures stay with the document that the design is from: lists have their usual bullets, and fills one color. */
function withoutPictures(xml: string): string {
  if (!/numPicBullet|blipFill/.test(xml)) return xml;
  const tree = parseLossless(xml);
  for (const node of ['numPicBullet', 'lvlPicBulletId'].flatMap(name => walk(tree, name)))
    remove(parentOf(tree, node)!, node);
  for (const fill of walk(tree, 'blipFill')) {
    const prefix = fill.name.slice(0, -'blipFill'.length);
    const { children } = parentOf(tree, fill)!;
    const color = create(`${prefix}schemeClr`, { val: 'phClr' });
    children[children.indexOf(fill)] = create(`${prefix}solidFill`, {}, [color]);
  }
  return serialize(tree);
}

/** No style may name a list that the new document doesn't have. */
function withoutLists(styles: string): string {
  const tree = parseLossless(styles);
  for (const node of walk(tree, 'numPr')) {
    const parent = parentOf(tree, node);
    if (parent) remove(parent, node);
  }
  return serialize(tree);
}
