// Styles that number their paragraphs: each belongs to a level of a list.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { changeParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import type { ListLevel } from '#docx/model/new-content.ts';
import type { ListLook } from './list-looks.ts';
import { newList } from './new-list.ts';
import { styledList } from './paragraph-list.ts';

/** Tells the level of a list which style stands on it, so that other programs change both together. */
export function linkLevel(edit: WordEdit, numId: string, level: number, style: string): void {
  const root = writeMainPart(edit, 'numbering');
  const prefix = prefixOfRoot(root);
  const num = elements(root, 'num').find(each => attribute(each, 'numId') === numId);
  const id = attribute(first(num, 'abstractNumId'), 'val');
  const definition = elements(root, 'abstractNum').find(each => attribute(each, 'abstractNumId') === id);
  const stored =
    definition && elements(definition, 'lvl').find(each => attribute(each, 'ilvl') === String(level));
  if (stored) setProperty(stored, `${prefix}:pStyle`, { [`${prefix}:val`]: style });
}

/** Has a style number its paragraphs on a level of a list, or leave its list. */
function numberStyle(
  edit: WordEdit,
  id: string,
  list?: { readonly numId: string; readonly level: number },
): void {
  const root = writeMainPart(edit, 'styles');
  const prefix = prefixOfRoot(root);
  const named = (local: string) => `${prefix}:${local}`;
  const style = elements(root, 'style').find(each => attribute(each, 'styleId') === id);
  if (!style) return;
  const properties = opened(ensure(style, named('pPr')));
  if (!list) {
    setProperty(properties, named('numPr'), null);
    return;
  }
  opened(ensure(properties, named('numPr'))).children = [
    ...(list.level > 0 ? [create(named('ilvl'), { [named('val')]: list.level })] : []),
    create(named('numId'), { [named('val')]: list.numId }),
  ];
}

/**
 * The styles that somebody chose for levels of a list number their paragraphs from then on, and those that stood there
 * before don't. Levels that say nothing of styles keep theirs.
 */
export function restyleLevels(
  edit: WordEdit,
  numId: string,
  levels: readonly ListLevel[],
  before: readonly ListLevel[] = [],
): void {
  const { model } = edit.document;
  for (const [level, { style }] of levels.entries()) {
    const was = before[level]?.style;
    if (style === undefined) continue;
    if (was && was !== style && styledList(model, was).numId === numId) numberStyle(edit, was);
    const id = style && (ensureStyle(edit, style) ?? style);
    if (id && (id !== was || styledList(model, id).numId === undefined))
      numberStyle(edit, id, { numId, level });
  }
}

const HEADINGS = [1, 2, 3, 4, 5, 6, 7, 8, 9];

const isHeading = (id: string | undefined) => /^Heading\d$/.test(id ?? '');

/** Titles that only look like headings, such as that of a table of contents, take no number from them. */
function leaveOutPlainTitles(edit: WordEdit): void {
  const root = writeMainPart(edit, 'styles');
  const named = (local: string) => `${prefixOfRoot(root)}:${local}`;
  for (const style of elements(root, 'style')) {
    const properties = first(style, 'pPr');
    const isPlain = attribute(first(properties, 'outlineLvl'), 'val') === '9';
    if (!isPlain || !isHeading(attribute(first(style, 'basedOn'), 'val')) || first(properties, 'numPr'))
      continue;
    const numbering = opened(ensure(properties!, named('numPr')));
    numbering.children = [create(named('numId'), { [named('val')]: 0 })];
  }
}

/** Numbers of all levels begin at the margin, as the text below does, and longer ones have more room. */
const atMargin = (look: ListLook): ListLook => ({
  ...look,
  levels: look.levels.map((level, at) => ({ ...level, left: 21.6 + 7.2 * at, hanging: 21.6 + 7.2 * at })),
});

/** Numbers all headings by their level; whatever number a selected heading had of its own goes. */
export const numberHeadings =
  (look: ListLook): WordCommand =>
  edit => {
    const numId = newList(edit, 'outline', atMargin(look));
    for (const [level, heading] of HEADINGS.entries()) {
      const id = ensureStyle(edit, `Heading${heading}`);
      if (id === undefined) continue;
      linkLevel(edit, numId, level, id);
      numberStyle(edit, id, { numId, level });
    }
    leaveOutPlainTitles(edit);
    changeParagraphs(edit, properties => {
      if (isHeading(attribute(first(properties, 'pStyle'), 'val')))
        setProperty(properties, `${edit.prefix}:numPr`, null);
    });
    return undefined;
  };
