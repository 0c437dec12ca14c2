// The date, number and text at the edge of slides: placeholders that stand where the layout has them.
import { dateFieldText } from '#formats/dates/date-field-text.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide, SlideLayout } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

/** Today's date, in a format and language; or a text. */
export type FooterDate =
  | { readonly updates: true; readonly type: string; readonly lang?: string | undefined }
  | { readonly updates: false; readonly text: string };

export const todaysDate = { updates: true, type: 'datetime1' } as const satisfies FooterDate;

export interface Footers {
  readonly date?: FooterDate | undefined;
  readonly number: boolean;
  readonly text?: string | undefined;
  readonly notOnTitles: boolean;
}

const kinds = {
  DATE: 'dt',
  SLIDE_NUMBER: 'sldNum',
  FOOTER: 'ftr',
} as const;
type Kind = keyof typeof kinds;

type FooterDeck = Pick<DeckModel, 'slides' | 'layouts'>;

const shapeOf = (shapes: readonly SlideShape[], kind: Kind) =>
  shapes.find(({ placeholderType }) => placeholderType === kind);

export function footersOf({ shapes }: Slide): Footers {
  const [date, text] = [shapeOf(shapes, 'DATE'), shapeOf(shapes, 'FOOTER')];
  return {
    ...(date && { date: dateOf(date) }),
    ...(text && { text: text.textContent }),
    number: shapeOf(shapes, 'SLIDE_NUMBER') !== undefined,
    notOnTitles: false,
  };
}

/** Layouts that somebody made may say so by their title alone. */
const isForTitles = (layout: SlideLayout | undefined): boolean =>
  layout?.layoutType === 'title' ||
  layout?.ownShapes.some(({ placeholderType }) => placeholderType === 'CENTER_TITLE') === true;

/** What to start from when footers are changed: where title slides go without, they stay so. */
export function footersToChange({ slides, layouts }: FooterDeck, front: Slide): Footers {
  const isTitle = ({ layoutId }: Slide) => isForTitles(layouts.find(({ id }) => id === layoutId));
  const titles = slides.filter(isTitle);
  const notOnTitles = titles.length > 0 && !isTitle(front) && hasFooters(front) && !titles.some(hasFooters);
  return { ...footersOf(front), notOnTitles };
}

const dateOf = ({ autoField: type, autoFieldLocale: lang, textContent: text }: SlideShape): FooterDate =>
  type ? { updates: true, type, lang } : { updates: false, text };

/** What a footer says: a text, or one that the slide fills in. */
interface Content {
  readonly text: string;
  readonly field?: string;
  readonly lang?: string | undefined;
}

function contentOf({ date, number, text }: Footers, kind: Kind): Content | undefined {
  if (kind === 'FOOTER') return text === undefined ? undefined : { text };
  if (kind === 'SLIDE_NUMBER') return number ? { text: '‹#›', field: 'slidenum' } : undefined;
  if (!date) return undefined;
  if (!date.updates) return { text: date.text };
  const { type, lang } = date;
  return { text: dateFieldText(type, lang, new Date()), field: type, lang };
}

function footerEditsFor(
  slide: Slide,
  layout: SlideLayout | undefined,
  footers: Footers,
): readonly DeckOperation[] {
  const isLeftOut = footers.notOnTitles && isForTitles(layout);
  return (Object.keys(kinds) as Kind[]).flatMap((kind): DeckOperation[] => {
    const own = shapeOf(slide.shapes, kind);
    const content = isLeftOut ? undefined : contentOf(footers, kind);
    const at = { slideIndex: slide.index, shapeId: own ? String(own.id) : kinds[kind] };
    if (!content) return own ? [{ type: 'shape.delete', ...at }] : [];
    const place = layout && shapeOf(layout.ownShapes, kind);
    // A layout without a place for it doesn't want it.
    if (!own && !place) return [];
    const made: DeckOperation[] = own
      ? [{ type: 'shape.textLines', ...at, lines: [{ text: content.text }] }]
      : [
          {
            type: 'shape.insert',
            ...at,
            shape: {
              shapeType: 'PLACEHOLDER',
              placeholder: { type: kinds[kind], index: place?.placeholderIdx ?? 0, inheritGeometry: true },
              textContent: content.text,
            },
          },
        ];
    const { field, lang } = content;
    return field ? [...made, { type: 'text.field', ...at, field, ...(lang && { lang }) }] : made;
  });
}

/** Gives slides these footers. */
export function footerEdits(
  deck: FooterDeck,
  slides: readonly number[],
  footers: Footers,
): readonly DeckOperation[] {
  return slides.flatMap(index => {
    const slide = deck.slides[index]!;
    const layout = deck.layouts.find(({ id }) => id === slide.layoutId);
    return footerEditsFor(slide, layout, footers);
  });
}

/** As `layoutFooterEdits`, and all slides. */
export const footerEditsOfAll = (deck: FooterDeck, footers: Footers): readonly DeckOperation[] => [
  ...layoutFooterEdits(deck, footers),
  ...footerEdits(
    deck,
    deck.slides.map(({ index }) => index),
    footers,
  ),
];

/**
 * Has the layouts say the same as their slides: some programs take footers that differ from those of the layout for plain
 * text, without the look that they have there.
 */
export function layoutFooterEdits(
  { slides, layouts }: FooterDeck,
  footers: Pick<Footers, 'text' | 'date'>,
): readonly DeckOperation[] {
  const used = layouts.filter(({ id }) => slides.some(({ layoutId }) => layoutId === id));
  return used.flatMap(layout => saidOn(layout, footers, () => true));
}

/** `isStale` tells of what the layout says now whether it makes room for this. */
function saidOn(
  { partPath, ownShapes }: SlideLayout,
  { text, date }: Pick<Footers, 'text' | 'date'>,
  isStale: (said: string) => boolean,
): readonly DeckOperation[] {
  const texts = [
    ['FOOTER', text],
    ['DATE', date?.updates === false ? date.text : undefined],
  ] as const;
  return texts.flatMap(([kind, said]): DeckOperation[] => {
    const shape = shapeOf(ownShapes, kind);
    if (!shape || said === undefined || shape.textContent === said || !isStale(shape.textContent)) return [];
    const target = { kind: 'layout', partPath } as const;
    const shapeId = String(shape.id);
    return [{ type: 'shape.textLines', slideIndex: 0, target, shapeId, lines: [{ text: said }] }];
  });
}

/** The layouts of these slides that have no place for all of it. */
export const layoutsWithoutFooters = (
  { slides: all, layouts }: FooterDeck,
  slides: readonly number[],
  footers: Footers,
): readonly SlideLayout[] => {
  const wanted = (Object.keys(kinds) as Kind[]).filter(kind => contentOf(footers, kind));
  return layouts.filter(
    layout =>
      slides.some(index => all[index]?.layoutId === layout.id) &&
      !(footers.notOnTitles && isForTitles(layout)) &&
      wanted.some(kind => !shapeOf(layout.ownShapes, kind)),
  );
};

const hasFooters = ({ shapes }: Slide): boolean =>
  (Object.keys(kinds) as Kind[]).some(kind => shapeOf(shapes, kind));

/** What a new slide on a layout takes over from the one in front, or else from the others. */
export function footersOfNewSlide(
  { slides, layouts }: FooterDeck,
  front: Slide | undefined,
  index: number,
  layoutPath: string | undefined,
): readonly DeckOperation[] {
  const isTitle = front && isForTitles(layouts.find(({ id }) => id === front.layoutId));
  // Title slides often go without.
  const model = front && !isTitle ? front : (slides.find(hasFooters) ?? front);
  const layout = layouts.find(({ partPath }) => partPath === layoutPath);
  if (!model || !layout) return [];
  const footers = footersOf(model);
  return [
    // Other slides may say something else there.
    ...saidOn(layout, footers, said => said === ''),
    ...footerEditsFor({ ...model, index, shapes: [] }, layout, footers),
  ];
}

/** The same for the slides that only `after` has, where they show nothing at their edge yet. */
export function footersOfNewSlides(before: FooterDeck, after: FooterDeck): readonly DeckOperation[] {
  const known = new Set(before.slides.map(({ partPath }) => partPath));
  const slides = after.slides.filter(({ partPath }) => known.has(partPath));
  return after.slides
    .filter(slide => !known.has(slide.partPath) && !hasFooters(slide))
    .flatMap(({ index, layoutId }) => {
      const front = slides.findLast(other => other.index < index);
      const layout = after.layouts.find(({ id }) => id === layoutId);
      return footersOfNewSlide({ slides, layouts: after.layouts }, front, index, layout?.partPath);
    });
}
