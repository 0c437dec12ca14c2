// What letters are filled and outlined with, their effects, and how they are bent.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { pointsText } from '#pages/shared/lengths.ts';
import { reflectionBelow, shadow } from '#pages/shared/objects/commands/effects.ts';
import { changeBodies } from '#pages/slides/commands/text/paragraph-commands.ts';
import { insertShape } from '#pages/slides/shapes/insert-shape.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { changeCharacters, textLookOf } from '#pages/slides/typing/text-format.ts';
import { tr } from '#types/tr.ts';
import { openFontDialog } from './font-dialog.ts';
import { noLook, wordArts } from './word-art.ts';

function letterFacts(view: SlidesView) {
  const look = textLookOf(view)?.characters;
  const change = (
    step: string,
    next: { readonly [Key in keyof CharacterLook]?: CharacterLook[Key] | undefined },
  ) => changeCharacters(view, step, () => next as Partial<CharacterLook>);
  return { view, look, change, enabled: look !== undefined && !view.readOnly };
}

type Row = CommandRow<ReturnType<typeof letterFacts>>;

const { textShadow: _, textEffects: __, ...noPaint } = noLook;
const {
  textOutlineColor: _color,
  textOutlineGradient: _gradient,
  textOutlineWidthPt: _width,
  textOutlineDash: _dash,
  ...noFill
} = noPaint;

const weights = [0.25, 0.5, 1, 1.5, 2.25, 3];
export const letterWeights = weights.map(weight => `letters.weight${weight}`);

/** Each takes the place of the effect of its kind; nothing takes all away. */
const effects: readonly (readonly [id: string, label: string, look: Partial<CharacterLook>])[] = [
  ['shadow', tr('Shadow'), { textShadow: shadow(45, 3, 4) }],
  ['shadowSoft', tr('Soft Shadow'), { textShadow: shadow(90, 4, 12) }],
  ['glow', tr('Glow'), { textEffects: { glow: { color: 'theme:accent1', radiusPt: 8, opacity: 0.4 } } }],
  ['reflection', tr('Reflection'), { textEffects: { reflection: reflectionBelow } }],
];
export const letterEffects = ['letters.effect.none', ...effects.map(([id]) => `letters.effect.${id}`)];

export const letterTable = commandTable(letterFacts, [
  {
    id: 'letters.fill',
    label: tr('Text Fill'),
    icon: 'TextColor',
    now: ({ view, look }) => ({
      value: look?.textNoFill ? 'none' : (resolveColorText(look?.color, view.objects.colors) ?? ''),
    }),
    run: ({ change }, color = 'none') =>
      change(tr('Text Fill'), { ...noFill, ...(color === 'none' ? { textNoFill: true } : { color }) }),
  },
  {
    id: 'letters.outline',
    label: tr('Text Outline'),
    icon: 'TextEffects',
    now: ({ view, look }) => ({
      value: resolveColorText(look?.textOutlineColor, view.objects.colors) ?? 'none',
    }),
    run({ look, change }, color = 'none') {
      const isNone = color === 'none';
      change(tr('Text Outline'), {
        textOutlineGradient: undefined,
        textOutlineColor: isNone ? undefined : color,
        textOutlineWidthPt: isNone ? undefined : look?.textOutlineWidthPt || 1,
      });
    },
  },
  ...weights.map(
    (weight): Row => ({
      id: `letters.weight${weight}`,
      get label() {
        return pointsText(weight);
      },
      now: ({ look }) => ({ checked: look?.textOutlineWidthPt === weight }),
      run: ({ look, change }) =>
        change(tr('Text Outline'), {
          textOutlineColor: look?.textOutlineColor ?? 'theme:dk1',
          textOutlineWidthPt: weight,
        }),
    }),
  ),
  {
    id: 'letters.effect.none',
    label: tr('No Effects'),
    run: ({ change }) => change(tr('Text Effects'), { textShadow: undefined, textEffects: undefined }),
  },
  ...effects.map(
    ([id, label, effect]): Row => ({
      id: `letters.effect.${id}`,
      label,
      run: ({ look, change }) =>
        change(tr('Text Effects'), {
          ...effect,
          ...(effect.textEffects && { textEffects: { ...look?.textEffects, ...effect.textEffects } }),
        }),
    }),
  ),
  {
    id: 'letters.wordArt',
    label: tr('WordArt Styles'),
    icon: 'TextEffectsSparkle',
    run({ change }, value = '') {
      const chosen = wordArts[Number(value || Number.NaN)];
      if (chosen) change(tr('WordArt'), { ...noLook, ...chosen.look });
    },
  },
  {
    id: 'letters.bend',
    label: tr('Transform'),
    icon: 'TextWholeWord',
    now: ({ view }) => ({ value: view.selected[0]?.prstTxWarp?.preset ?? 'textNoShape' }),
    run({ view }, preset) {
      if (preset) changeBodies(view, tr('Transform'), { prstTxWarp: { preset } });
    },
  },
  {
    id: 'font.dialog',
    label: tr('Font…'),
    icon: 'TextFont',
    shortcut: 'Mod+T',
    run: ({ view }) => openFontDialog(view),
  },
]);

export const insertWordArt = commandTable(
  (view: SlidesView) => ({ view, enabled: view.slide !== undefined && !view.readOnly }),
  [
    {
      id: 'insert.wordArt',
      label: tr('WordArt'),
      icon: 'TextEffectsSparkle',
      run({ view }, value = '0') {
        const { look } = wordArts[Number(value)] ?? wordArts[0]!;
        const { width, height } = view.deck.dimensions;
        const size = { width: width * 0.7, height: 92 };
        const text = tr('Your text here');
        return insertShape(
          view,
          tr('Insert WordArt'),
          {
            shapeType: 'TEXT_BOX',
            left: (width - size.width) / 2,
            top: (height - size.height) / 2,
            ...size,
            textLines: [{ text, align: 'center', runs: [{ text, fontSize: 54, ...look }] }],
          },
          { opensText: true },
        );
      },
    },
  ],
);
