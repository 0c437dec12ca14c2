// Date, footer and number of slides: old files keep only that they show, and draw those of the master.
import type { PlaceholderType, PptShape } from '#legacy/presentation/read/shapes.ts';
import type { FooterSettings, TextRun } from '#legacy/presentation/read/text.ts';
import { textKind } from './text-styles.ts';

type Settings = FooterSettings | undefined;

/** The text of a placeholder; nothing when it doesn't show. */
function runOf(type: PlaceholderType, settings: FooterSettings): Omit<TextRun, 'props'> | undefined {
  const { date, footer, header, slideNumber } = settings;
  switch (type) {
    case 'dt':
      if (date && 'field' in date) return { text: '*', field: date.field };
      return date?.text ? { text: date.text } : undefined;
    case 'ftr':
      return footer ? { text: footer } : undefined;
    case 'hdr':
      return header ? { text: header } : undefined;
    default:
      return slideNumber ? { text: '*', field: 'slidenum' } : undefined;
  }
}

/** Placeholders of the slide itself, with the texts that they only point to. */
export const withFooterTexts = (shapes: readonly PptShape[], settings: Settings): readonly PptShape[] =>
  shapes.map(shape => {
    const { placeholder, text } = shape;
    const run = settings && (placeholder === 'ftr' || placeholder === 'hdr') && runOf(placeholder, settings);
    if (!run || !text || text.paragraphs.some(({ runs }) => runs.some(each => each.text !== '')))
      return shape;
    const first = text.paragraphs[0] ?? { level: 0, props: {}, mark: {}, runs: [] };
    const runs = [{ ...run, props: first?.runs[0]?.props ?? {} }];
    return { ...shape, text: { ...text, paragraphs: [{ ...first, runs }] } };
  });

/**
 * The placeholders that a slide gets; `masters` are lists of shapes to take them from, the nearest first. Those that the
 * nearest has take their look from it, also when that changes.
 */
export function footerShapes(
  settings: Settings,
  own: readonly PptShape[],
  masters: readonly (readonly PptShape[])[],
  types: readonly PlaceholderType[] = ['dt', 'ftr', 'sldNum'],
): readonly PptShape[] {
  if (!settings) return [];
  return types.flatMap(type => {
    const run = runOf(type, settings);
    const isThere = own.some(({ placeholder }) => placeholder === type);
    const found = masters.map(shapes => shapes.find(({ placeholder }) => placeholder === type));
    const source = found.find(shape => shape !== undefined);
    if (!run || isThere || !source) return [];
    const followsMaster = source === found[0];
    const first = source.text?.paragraphs[0];
    const look = first?.runs[0]?.props ?? {};
    const runs = [{ ...run, props: followsMaster ? { language: look.language } : look }];
    const paragraph = { level: 0, props: followsMaster ? {} : (first?.props ?? {}), runs, mark: {} };
    const text = { type: source.text?.type ?? textKind.other, paragraphs: [paragraph] };
    return [{ ...source, text, followsMaster }];
  });
}
