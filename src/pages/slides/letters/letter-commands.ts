// Ready-made looks of letters, and text that begins with such a look.

import type { CharacterLook } from '#drawing/model/text.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { noLook } from '#pages/shared/objects/commands/letter-commands.ts';
import { insertShape } from '#pages/slides/shapes/insert-shape.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { changeCharacters } from '#pages/slides/typing/text-format.ts';
import { tr } from '#types/tr.ts';
import { openFontDialog } from './font-dialog.ts';
import { letterPaint } from './letter-paint.ts';
import { wordArts } from './word-art.ts';

/**
 * The facts that these commands get are the view and all that `letterPaint` tells of the selected
 * letters, including whether they can be changed.
 */
export const letterTable = commandTable(
  (view: SlideTools) => ({ view, ...letterPaint(view, view.objects.colors) }),
  [
    {
      id: 'letters.wordArt',
      label: tr('WordArt Styles'),
      icon: 'TextEffectsSparkle',
      run({ view }, value = '') {
        // The value is a position in `wordArts`. An empty one is made NaN, because `Number('')` is
        // 0 and would apply the first look.
        const chosen = wordArts[Number(value || Number.NaN)];
        if (!chosen) return;
        // `noLook` goes first, so that whatever the chosen look states wins over it.
        const look = { ...noLook, ...chosen.look } as Partial<CharacterLook>;
        // None of these looks has a body.
        const isSolid = view.selected.some(({ textThreeD }) => textThreeD !== undefined);
        // The null for the body is passed only if a selected shape has one; otherwise the shapes
        // themselves are left out of the change.
        changeCharacters(view, tr('WordArt'), () => look, isSolid ? { textThreeD: null } : undefined);
      },
    },
    {
      id: 'font.dialog',
      label: tr('Font…'),
      icon: 'TextFont',
      shortcut: `Mod+T ${tr('Mod+Shift+F ¦keys')}`,
      run: ({ view }) => openFontDialog(view),
    },
  ],
);

/**
 * Stands apart from `letterTable` because inserting needs a slide that can be edited, not selected
 * letters.
 */
export const insertWordArt = commandTable(
  (view: SlideTools) => ({ view, enabled: view.slide !== undefined && !view.readOnly }),
  [
    {
      id: 'insert.wordArt',
      label: tr('WordArt'),
      icon: 'TextEffectsSparkle',
      run({ view }, value = '0') {
        // Unlike `letters.wordArt`, this works without a choice: a missing or unknown value
        // inserts the first look.
        const { look } = wordArts[Number(value)] ?? wordArts[0]!;
        const { width, height } = view.deck.dimensions;
        // On a slide 960 wide, the box is 672 wide and begins at 144, which centers it.
        const size = { width: width * 0.7, height: 69 };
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
