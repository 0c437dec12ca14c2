// Where the looks of letters stand in the ribbon; their tiles show the colors of the presentation.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { RibbonControl, RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { bendControl, letterColors, letterMenus } from '#pages/shared/objects/letter-group.ts';
import { tr } from '#types/tr.ts';
import { wordArtChoices } from './word-art.ts';

/**
 * The value of each tile is a position in `wordArts`, which is what `letters.wordArt` expects. The
 * colors are passed in because the tiles are pictures with their colors already worked out.
 */
export const letterGroup = (colors: ColorsBySlot): RibbonGroup => ({
  label: tr('WordArt Styles'),
  controls: [
    { kind: 'gallery', command: 'letters.wordArt', choices: wordArtChoices(colors), button: tr('Styles') },
    ...letterColors(colors),
    button('font.dialog'),
    rows,
    bendControl(),
    ...letterMenus,
  ],
});

/**
 * Offers the same tiles as `letterGroup`, but its command inserts a new text box instead of
 * changing selected letters.
 */
export const insertWordArtControl = (colors: ColorsBySlot): RibbonControl => ({
  kind: 'gallery',
  command: 'insert.wordArt',
  choices: wordArtChoices(colors),
  button: tr('WordArt'),
  large: true,
});
