// Where the paint of letters stands in the ribbon's tab for shapes.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { RibbonControl, RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { menu, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import { bendChoices } from './bends.ts';
import { letterEffects, letterWeights } from './commands/letter-commands.ts';
import { objectPalette } from './theme-colors.ts';

/**
 * Letters begin with 'theme:dk1' for fill and outline alike, whereas the fill of a shape begins
 * with an accent. The palette is worked out anew for each control.
 */
const color = (command: string, none: string, colors: ColorsBySlot): RibbonControl => ({
  kind: 'color',
  command,
  theme: objectPalette(colors),
  first: 'theme:dk1',
  none,
});

/**
 * A function, since the palette depends on the colors that are passed in.
 */
export const letterColors = (colors: ColorsBySlot): readonly RibbonControl[] => [
  color('letters.fill', tr('No Fill'), colors),
  color('letters.outline', tr('No Outline'), colors),
];

/** Its pictures are drawn when the tab is first shown. */
export const bendControl = (): RibbonControl => ({
  kind: 'gallery',
  command: 'letters.bend',
  choices: bendChoices(),
  button: tr('Transform'),
});

/**
 * These need no colors, so they are built once as the module loads, and each group that spreads
 * them shares the same two menus.
 */
export const letterMenus = [
  menu(tr('Text Effects'), 'TextEffects', letterEffects),
  menu(tr('Outline Weight'), 'LineThickness', letterWeights),
];

/**
 * Colors come first, then `rows`, then the gallery and the menus.
 */
export const letterPaintGroup = (colors: ColorsBySlot): RibbonGroup => ({
  label: tr('Text'),
  controls: [...letterColors(colors), rows, bendControl(), ...letterMenus],
});
