// The edit for what all slides show at their edge.
import {
  type Check,
  must,
  optional,
  optionalBoolean,
  orNull,
  requireString,
} from '#core/checks/value-checks.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { shapeKinds } from '#pptx/edit/shapes/shape-kinds.ts';
import { textKinds } from '#pptx/edit/text/text-kinds.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import {
  type Footers,
  footerEdits,
  footersOf,
  layoutFooterEdits,
  layoutsWithoutFooters,
  todaysDate,
} from './footers.ts';

interface SaidFooters {
  /**
   * Left out and null differ: `given` skips the key when it is undefined, but turns null into a
   * key that holds undefined, which overrides a slide's own text.
   */
  readonly text?: string | null;
  /** True for today's, whenever that is. */
  readonly date?: string | boolean;
  readonly number?: boolean;
  /**
   * Not remembered between edits: `footersOf` reports false for each slide, so leaving it out lets
   * title slides take part again.
   */
  readonly notOnTitles?: boolean;
}

/**
 * A string isn't parsed as a date; it becomes fixed text that doesn't update.
 */
const date: Check<string | boolean> = must(
  value => typeof value === 'string' || typeof value === 'boolean',
  'must be a text, true for today’s date, or false for none',
);

export const footerKinds = {
  'deck.footers': kind<SaidFooters>({
    fields: {
      text: optional(orNull(requireString)),
      date: optional(date),
      number: optionalBoolean,
      notOnTitles: optionalBoolean,
    },
    isDeckWide: true,
    step: () => tr('Header and Footer'),
    run: setFooters,
    help: 'What all slides show at their edge, where their layouts have it: a text (null takes it away), a date (true for today’s), their number. What isn’t named stays.',
    example: { text: 'Sales 2027', number: true, notOnTitles: true },
  }),
};

function setFooters(scope: EditScope, said: SaidFooters): void {
  const deck = parsePptx(scope.parts);
  const asked = given(said, deckLanguage(scope.builder));
  const all = deck.slides.map(({ index }) => index);
  const used = deck.layouts.filter(({ id }) => deck.slides.some(({ layoutId }) => layoutId === id));
  // The defaults make only what was asked for count: with `{ number: true }`, a layout without a
  // place for the date isn't lacking.
  const lacking = layoutsWithoutFooters(deck, all, { number: false, notOnTitles: false, ...asked });
  // Fails only when no used layout will do. If two of three lack a place, the edit goes on and
  // `footerEdits` skips what has none there. The first test lets a deck without slides pass, where
  // both lengths are 0.
  if (lacking.length > 0 && lacking.length === used.length) {
    const layouts = lacking.map(({ layoutName }) => layoutName).join(', ');
    throw new UserFacingError(tr('These layouts have no place for all of it: {layouts}', { layouts }));
  }
  const kinds = { ...shapeKinds, ...textKinds } as Readonly<
    Record<string, { run(scope: EditScope, operation: DeckOperation): void }>
  >;
  // What was asked goes last, so it wins over what the slide shows. A key holding undefined thus
  // deletes that placeholder, while a missing key keeps it.
  const ofSlides = deck.slides.flatMap(slide =>
    footerEdits(deck, [slide.index], { ...footersOf(slide), ...asked }),
  );
  // Order matters within a slide: `text.field` addresses the shape that the `shape.insert` or
  // `shape.textLines` before it has filled.
  for (const operation of [...layoutFooterEdits(deck, asked), ...ofSlides])
    kinds[operation.type]!.run(scope, operation);
}

/** Dates of all slides are in one language, also where texts have others. */
const given = ({ text, date, number, notOnTitles }: SaidFooters, lang: string): Partial<Footers> => ({
  ...(text !== undefined && { text: text ?? undefined }),
  ...(date !== undefined && {
    date:
      date === true ? { ...todaysDate, lang } : date === false ? undefined : { updates: false, text: date },
  }),
  ...(number !== undefined && { number }),
  ...(notOnTitles !== undefined && { notOnTitles }),
});
