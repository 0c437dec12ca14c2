// The date, number and text at the edge of slides: placeholders that stand where the layout has them.
import { dateFieldText } from '#formats/dates/date-field-text.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide, SlideLayout } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

/** Today's date, in a format and language; or a text. */
export type FooterDate =
  | { readonly updates: true; readonly type: string; readonly lang?: string | undefined }
  | { readonly updates: false; readonly text: string };

export const todaysDate: FooterDate = { updates: true, type: 'datetime1' };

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

function operationsFor(
  slide: Slide,
  layout: SlideLayout | undefined,
  footers: Footers,
): readonly DeckOperation[] {
  const isLeftOut = footers.notOnTitles && layout?.layoutType === 'title';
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

/** What a new slide on a layout takes over from the others: the date, number and text at their edge. */
export function footersOfNewSlide(
  { deck, slide: front }: SlideEditor,
  index: number,
  layoutPath: string | undefined,
): readonly DeckOperation[] {
  const layoutOf = ({ layoutId }: Slide) => deck.layouts.find(({ id }) => id === layoutId);
  const hasFooters = (each: Slide) => (Object.keys(kinds) as Kind[]).some(kind => shapeOf(each.shapes, kind));
  const isTitle = front && layoutOf(front)?.layoutType === 'title';
  // Title slides often go without.
  const model = front && !isTitle ? front : (deck.slides.find(hasFooters) ?? front);
  const layout = deck.layouts.find(({ partPath }) => partPath === layoutPath);
  return model && layout ? operationsFor({ ...model, index, shapes: [] }, layout, footersOf(model)) : [];
}

/** Gives slides these footers. */
export function footerEdits(
  { deck }: SlideEditor,
  slides: readonly number[],
  footers: Footers,
): readonly DeckOperation[] {
  return slides.flatMap(index => {
    const slide = deck.slides[index]!;
    const layout = deck.layouts.find(({ id }) => id === slide.layoutId);
    return operationsFor(slide, layout, footers);
  });
}

/**
 * Gives all slides these footers. Their layouts say the same: some programs take footers that differ from those of the
 * layout for plain text, without the look that they have there.
 */
export function footerEditsOfAll(view: SlideEditor, footers: Footers): readonly DeckOperation[] {
  const { slides, layouts } = view.deck;
  const texts = [
    ['FOOTER', footers.text],
    ['DATE', footers.date?.updates === false ? footers.date.text : undefined],
  ] as const;
  const used = layouts.filter(({ id }) => slides.some(({ layoutId }) => layoutId === id));
  const ofLayouts = used.flatMap(({ partPath, ownShapes }) =>
    texts.flatMap(([kind, text]): DeckOperation[] => {
      const shape = shapeOf(ownShapes, kind);
      if (!shape || text === undefined || shape.textContent === text) return [];
      const target = { kind: 'layout', partPath } as const;
      return [
        { type: 'shape.textLines', slideIndex: 0, target, shapeId: String(shape.id), lines: [{ text }] },
      ];
    }),
  );
  return [
    ...ofLayouts,
    ...footerEdits(
      view,
      slides.map(({ index }) => index),
      footers,
    ),
  ];
}

/** Tells which layouts of these slides have no place for all of it. */
export function tellLackingLayouts(
  { deck, host }: SlideEditor,
  slides: readonly number[],
  footers: Footers,
): void {
  const wanted = (Object.keys(kinds) as Kind[]).filter(kind => contentOf(footers, kind));
  const lacking = deck.layouts.filter(
    ({ id, ownShapes, layoutType }) =>
      slides.some(index => deck.slides[index]?.layoutId === id) &&
      !(footers.notOnTitles && layoutType === 'title') &&
      wanted.some(kind => !shapeOf(ownShapes, kind)),
  );
  if (lacking.length === 0) return;
  const layouts = lacking.map(({ layoutName }) => layoutName).join(', ');
  host.notify(tr('These layouts have no place for all of it: {layouts}', { layouts }));
}
