// Paper, margins and columns of the selected sections.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { create, opened, prefixed } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, withoutPrefix } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { storedColor } from '#docx/edit/format/named-color.ts';
import { trackSection } from '#docx/edit/format/tracked-format.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { selectedSections, writeSection } from './section-properties.ts';

export interface PageSetup {
  /** In points; the paper keeps its orientation. */
  readonly size?: { readonly width: number; readonly height: number };
  readonly orientation?: 'portrait' | 'landscape';
  readonly margins?: Partial<Record<Margin, number>>;
  readonly columns?: ColumnSetup;
  /** The first page has a header and footer of its own. */
  readonly titlePage?: boolean;
  /** Where text stands that doesn't fill its page. */
  readonly verticalAlign?: 'top' | 'center' | 'both' | 'bottom';
  /** Numbers beside lines, and where they start anew; `null` for none. */
  readonly lineNumbers?: 'newPage' | 'newSection' | 'continuous' | null;
  /** Only every so many lines show theirs, as patent offices want it; it stays when they start anew elsewhere. */
  readonly lineStep?: number;
  /** How pages are numbered; a `start` of `null` goes on from the section before. */
  readonly numbering?: {
    readonly format?: string;
    readonly start?: number | null;
    /** Before the page's number stands that of the last heading of a level, 1 to 9; `null` for none. */
    readonly chapter?: { readonly level: number; readonly separator: ChapterSeparator } | null;
  };
  readonly borders?: PageLine | null;
}

export type ChapterSeparator = 'hyphen' | 'period' | 'colon' | 'emDash' | 'enDash';

/** Columns of equal width, and points between them. */
export interface ColumnSetup {
  readonly count: number;
  readonly gap?: number;
  readonly separator?: boolean;
}

/** The line around pages; `width` is in points. */
export interface PageLine {
  readonly style: string;
  readonly width: number;
  readonly color: string;
}

type Margin = 'top' | 'right' | 'bottom' | 'left' | 'header' | 'footer' | 'gutter';

const twips = (points: number) => Math.round(points * 20);
const letter = { w: 12240, h: 15840 };
/** Half an inch. */
const leastText = 720;
const usualMargins: Readonly<Record<Margin, number>> = {
  top: 1440,
  right: 1440,
  bottom: 1440,
  left: 1440,
  header: 720,
  footer: 720,
  gutter: 0,
};

/** Sets up these sections, or those that are selected. */
export const setUpPages =
  (setup: PageSetup, sections?: readonly number[]): WordCommand =>
  edit => {
    for (const index of sections ?? selectedSections(edit)) {
      const section = writeSection(edit, index);
      const settle = trackSection(edit, section, edit.trackFormats);
      applySetup(section, setup, edit.prefix);
      settle();
    }
    return undefined;
  };

/** Writes into a section's properties. */
export function applySetup(section: LosslessNode, setup: PageSetup, prefix: string): void {
  const { size, orientation, margins, columns } = setup;
  const page = first(section, 'pgSz');
  const [w, h] = ['w', 'h'].map(
    name => Number(attribute(page, name)) || letter[name as keyof typeof letter],
  ) as [number, number];
  const wasLandscape = w > h;
  const isLandscape = orientation === undefined ? wasLandscape : orientation === 'landscape';
  if (size || isLandscape !== wasLandscape) {
    const sides = size ? [twips(size.width), twips(size.height)] : [w, h];
    const [short, long] = [Math.min(...sides), Math.max(...sides)];
    change(section, prefix, 'pgSz', {
      w: isLandscape ? long : short,
      h: isLandscape ? short : long,
      orient: isLandscape ? 'landscape' : null,
      code: size ? null : undefined,
    });
  }
  if (isLandscape !== wasLandscape) turnMargins(section, prefix, isLandscape);
  if (margins) setMargins(section, prefix, margins);
  if (columns) setColumns(section, prefix, columns);
  const { titlePage, verticalAlign, lineNumbers, lineStep, numbering, borders } = setup;
  if (titlePage !== undefined) setProperty(section, `${prefix}:titlePg`, titlePage ? {} : null);
  if (verticalAlign)
    setProperty(
      section,
      `${prefix}:vAlign`,
      verticalAlign === 'top' ? null : { [`${prefix}:val`]: verticalAlign },
    );
  if (lineNumbers === null) setProperty(section, `${prefix}:lnNumType`, null);
  else if (lineNumbers ?? lineStep) {
    const countBy = lineStep ?? (Number(attribute(first(section, 'lnNumType'), 'countBy')) || 1);
    change(section, prefix, 'lnNumType', { countBy, restart: lineNumbers });
  }
  if (numbering) {
    const { format: fmt, start, chapter } = numbering;
    const before = chapter === null ? { level: null, separator: null } : chapter;
    change(section, prefix, 'pgNumType', {
      fmt,
      start,
      chapStyle: before?.level,
      chapSep: before?.separator,
    });
  }
  if (borders !== undefined) setBorders(section, prefix, borders);
}

function setColumns(
  section: LosslessNode,
  prefix: string,
  { count, gap = 36, separator }: ColumnSetup,
): void {
  change(section, prefix, 'cols', {
    num: count === 1 ? null : count,
    equalWidth: null,
    space: twips(gap),
    sep: separator === undefined ? undefined : separator ? 1 : null,
  });
  first(section, 'cols')!.children = [];
}

/** The line stands 24 points from the paper's edge, as programs put it. */
function setBorders(section: LosslessNode, prefix: string, line: PageLine | null): void {
  setProperty(section, `${prefix}:pgBorders`, line && { [`${prefix}:offsetFrom`]: 'page' });
  if (!line) return;
  const { style, width, color } = line;
  const { shown, theme } = storedColor(color);
  const says = { val: style, sz: Math.round(width * 8), space: 24, color: shown, ...theme };
  const attributes = prefixed(says, prefix);
  const sides = ['top', 'left', 'bottom', 'right'].map(side => create(`${prefix}:${side}`, attributes));
  opened(first(section, 'pgBorders')!).children = sides;
}

/** The margins turn with the paper. */
function turnMargins(section: LosslessNode, prefix: string, isLandscape: boolean): void {
  const old = first(section, 'pgMar');
  const at = (name: Margin) => Number(attribute(old, name) ?? usualMargins[name]);
  const [top, right, bottom, left] = [at('top'), at('right'), at('bottom'), at('left')];
  const turned = isLandscape
    ? { top: left, right: top, bottom: right, left: bottom }
    : { top: right, right: bottom, bottom: left, left: top };
  change(section, prefix, 'pgMar', { ...storedMargins(section), ...turned });
}

function setMargins(section: LosslessNode, prefix: string, margins: Partial<Record<Margin, number>>): void {
  const set = Object.entries(margins).map(([name, points]) => [name, twips(points)] as const);
  const stored = { ...storedMargins(section), ...Object.fromEntries(set) };
  const width = Number(attribute(first(section, 'pgSz'), 'w')) || letter.w;
  if (stored.left! + stored.right! + leastText > width)
    throw new UserFacingError(tr('These margins leave no room for the text. Make them smaller.'));
  change(section, prefix, 'pgMar', stored);
}

/** All margins have to be said when one is. */
const storedMargins = (section: LosslessNode): Record<string, number> => {
  const old = first(section, 'pgMar');
  return Object.fromEntries(
    Object.entries(usualMargins).map(([name, usual]) => [name, Number(attribute(old, name) ?? usual)]),
  );
};

/** `null` drops an attribute; one that isn't named stays. */
function change(
  section: LosslessNode,
  prefix: string,
  name: string,
  changes: Readonly<Record<string, string | number | null | undefined>>,
): void {
  const old = first(section, name);
  const attributes = new Map<string, string | number>(old ? attributeEntries(old) : []);
  for (const [key, value] of Object.entries(changes)) {
    if (value === undefined) continue;
    const stored = [...attributes.keys()].find(each => withoutPrefix(each) === key) ?? `${prefix}:${key}`;
    if (value === null) attributes.delete(stored);
    else attributes.set(stored, value);
  }
  setProperty(section, `${prefix}:${name}`, Object.fromEntries(attributes));
}
