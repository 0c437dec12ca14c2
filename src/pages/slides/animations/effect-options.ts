// The dialog with all that can be set about an effect beside its direction and its time.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { blockAt } from '#pptx/animations/blocks.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { TextBuild } from '#pptx/edit/animations/build-text.ts';
import type { EffectChange } from '#pptx/edit/animations/change-effects.ts';
import { sharedDuration } from '#pptx/edit/animations/text-pieces.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { chosenEffects } from './chosen-effects.ts';
import { previewChosen } from './preview-chosen.ts';
import { textBuildOf } from './text-build.ts';

/**
 * Shows a form filled from the first chosen effect and turns the answers into edits of the deck.
 * The field builders read the present state, and two functions at the end translate the form's
 * values back. A value that is absent counts as unchanged, so those functions fall back to the
 * state from before. What is set about the effect goes to all chosen effects, while the way the
 * text is split goes to the first one's place alone.
 */
const usualShare = 10;

/** Asks what the chosen effects do beside their main thing. */
export function askForOptions(view: SlideTools, shape: SlideShape | undefined): void {
  // The first chosen effect fills the form. With nothing chosen, places[0] is undefined, the
  // lookup finds no effect, and no form opens.
  const places = chosenEffects(view).map(({ place }) => place);
  const effects = view.slide?.animations ?? [];
  const effect = effects[places[0]!];
  if (!effect) return;
  // How the text is split can't be read from one effect, so the whole block around it is handed
  // over. The block's second number is the place behind it, just as slice expects.
  const build = textBuildOf(effects.slice(...blockAt(effects, places[0]!)), shape);
  const groups = [
    ...(colorOf(effect) === undefined ? [] : [{ fields: [targetField(effect, view)] }]),
    { label: tr('When It Is Over'), fields: endFields(effect, view) },
    ...((shape?.textLines ?? []).some(({ text }) => text !== '')
      ? [{ label: tr('Text'), fields: [...pieceFields(effect), ...buildFields(build)] }]
      : []),
  ];
  openForm(view, tr('Effect Options'), groups, async values => {
    const at = { slideIndex: view.current } as const;
    const change = changeOf(values, effect);
    // Both operations go into one edit under one name. If neither is needed, there is no edit and
    // no preview.
    const operations: DeckOperation[] = [
      ...(Object.keys(change).length > 0
        ? [{ type: 'animation.change' as const, ...at, places, ...change }]
        : []),
      ...(['by', 'reversed', 'withShape'].some(name => name in values)
        ? [{ type: 'animation.text' as const, ...at, place: places[0]!, ...buildFrom(values, build) }]
        : []),
    ];
    if (operations.length === 0) return;
    await view.edit(operations, { name: tr('Effect Options') });
    await previewChosen(view);
  });
}

/** The color to which an effect leads its shape. */
const colorOf = ({ changes = [] }: AnimationEffect) =>
  changes.flatMap(change => ('keys' in change ? [] : (change.to ?? [])))[0];

/**
 * Used only after a check that the effect has such a color, which is why the assertion on it
 * holds. A color that can't be resolved is shown as black.
 */
const targetField = (effect: AnimationEffect, { objects: { colors } }: SlideTools): FormField => ({
  id: 'to',
  label: tr('Color'),
  kind: 'color',
  value: resolveColorText(colorOf(effect)!, colors) ?? '#000000',
  theme: objectPalette(colors),
});

function endFields({ afterwards, rewinds }: AnimationEffect, view: SlideTools): readonly FormField[] {
  // The state is an object with a color, a plain word, or missing, which means that the shape
  // stays. The choice field needs one word for each of these.
  const value = typeof afterwards === 'object' ? 'color' : (afterwards ?? 'stay');
  const { colors } = view.objects;
  return [
    {
      id: 'afterwards',
      label: tr('The shape'),
      kind: 'choice',
      value,
      choices: [
        { value: 'stay', label: tr('Stays as it is') },
        { value: 'hide', label: tr('Is hidden') },
        { value: 'hideOnNextClick', label: tr('Is hidden with the next click') },
        { value: 'color', label: tr('Takes a color with the next click') },
      ],
    },
    {
      id: 'color',
      label: tr('Color'),
      kind: 'color',
      value: typeof afterwards === 'object' ? (resolveColorText(afterwards.color, colors) ?? '') : '#a6a6a6',
      theme: objectPalette(colors),
      // The form's value is missing until there is one, so the initial choice decides whether the
      // color is offered.
      when: values => (values.afterwards ?? value) === 'color',
    },
    { id: 'rewinds', label: tr('Back to how it was before'), kind: 'switch', value: rewinds === true },
  ];
}

/**
 * The delay between pieces as a whole percentage of the shared duration: 50 ms of 500 ms give 10.
 * The way back divides by 100, so 10 is written as 0.1.
 */
const sharePercent = ({ pieces, durationMs }: AnimationEffect) =>
  pieces ? Math.round((pieces.everyMs / sharedDuration(durationMs)) * 100) : usualShare;

function pieceFields(effect: AnimationEffect): readonly FormField[] {
  const value = effect.pieces?.by ?? 'all';
  return [
    {
      id: 'pieces',
      label: tr('Comes'),
      kind: 'choice',
      value,
      choices: [
        { value: 'all', label: tr('All at Once') },
        { value: 'word', label: tr('Word by Word') },
        { value: 'letter', label: tr('Letter by Letter') },
      ],
    },
    {
      id: 'share',
      label: tr('Each later by'),
      kind: 'number',
      unit: '%',
      value: sharePercent(effect),
      least: 0,
      most: 1000,
      when: values => (values.pieces ?? value) !== 'all',
    },
  ];
}

function buildFields({ by, reversed = false, withShape = false }: TextBuild): readonly FormField[] {
  // Order and surrounding shape matter only where the text comes in parts, so both switches depend
  // on this.
  const isApart = (values: FormValues) => (values.by ?? String(by)) !== 'whole';
  const levels = [1, 2, 3, 4, 5].map(level => ({
    value: String(level),
    label: tr('Paragraphs down to level {level}', { level }),
  }));
  return [
    {
      id: 'by',
      label: tr('Parts'),
      kind: 'choice',
      value: String(by),
      choices: [
        { value: 'whole', label: tr('As One Object') },
        { value: 'together', label: tr('All Paragraphs at Once') },
        ...levels,
      ],
    },
    { id: 'reversed', label: tr('In reverse order'), kind: 'switch', value: reversed, when: isApart },
    {
      id: 'withShape',
      label: tr('With the shape around it'),
      kind: 'switch',
      value: withShape,
      when: isApart,
    },
  ];
}

/**
 * Holds a key only for what was changed: spreading false adds nothing. The caller counts the keys
 * to see whether an edit is needed, and the other chosen effects keep whatever has no key here.
 */
function changeOf(values: FormValues, effect: AnimationEffect): EffectChange {
  const { afterwards, color, rewinds, pieces, share, to } = values;
  const before = effect.afterwards;
  // The color and the kind of ending are two fields but one property. If only the color is changed
  // to #ff0000 while the effect already ends in a color, the kind comes from before and the result
  // is { color: '#ff0000' }. If only the kind is switched to a color, the gray that the form
  // showed is written.
  const kind = afterwards ?? (typeof before === 'object' ? 'color' : (before ?? 'stay'));
  // Unit and delay also belong together: for an effect that comes word by word, a new share of 25
  // alone gives { by: 'word', share: 0.25 }.
  const by = pieces ?? effect.pieces?.by ?? 'all';
  return {
    ...(to !== undefined && { color: String(to) }),
    ...((afterwards !== undefined || color !== undefined) && {
      afterwards:
        kind === 'color'
          ? { color: String(color ?? (typeof before === 'object' ? before.color : '#a6a6a6')) }
          : (kind as 'stay' | 'hide' | 'hideOnNextClick'),
    }),
    ...(rewinds !== undefined && { rewinds: rewinds === true }),
    ...((pieces !== undefined || share !== undefined) && {
      pieces:
        by === 'all'
          ? 'all'
          : { by: by as 'letter' | 'word', share: Number(share ?? sharePercent(effect)) / 100 },
    }),
  };
}

/**
 * Gives a complete build, unlike the change above, with untouched parts taken from before. Levels
 * travel through the form as text, so '3' becomes the number 3 again, while the two words stay as
 * they are.
 */
function buildFrom(values: FormValues, before: TextBuild): TextBuild {
  const by = String(values.by ?? before.by);
  return {
    by: by === 'whole' || by === 'together' ? by : Number(by),
    reversed: (values.reversed ?? before.reversed) === true,
    withShape: (values.withShape ?? before.withShape) === true,
  };
}
