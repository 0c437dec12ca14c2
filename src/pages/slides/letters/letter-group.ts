// Where the looks of letters stand in the ribbon; their tiles show the colors of the presentation.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { RibbonControl, RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, menu, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import { tr } from '#types/tr.ts';
import { bendChoices } from './bends.ts';
import { letterEffects, letterWeights } from './letter-commands.ts';
import { wordArtChoices } from './word-art.ts';

const color = (command: string, first: string, none: string, colors: ColorsBySlot): RibbonControl => ({
  kind: 'color',
  command,
  theme: objectPalette(colors),
  first,
  none,
});

export const letterGroup = (colors: ColorsBySlot): RibbonGroup => ({
  label: tr('WordArt Styles'),
  controls: [
    { kind: 'gallery', command: 'letters.wordArt', choices: wordArtChoices(colors), button: tr('Styles') },
    color('letters.fill', 'theme:dk1', tr('No Fill'), colors),
    color('letters.outline', 'theme:dk1', tr('No Outline'), colors),
    button('font.dialog'),
    rows,
    { kind: 'gallery', command: 'letters.bend', choices: bendChoices(), button: tr('Transform') },
    menu(tr('Text Effects'), 'TextEffects', letterEffects),
    menu(tr('Outline Weight'), 'LineThickness', letterWeights),
  ],
});

export const insertWordArtControl = (colors: ColorsBySlot): RibbonControl => ({
  kind: 'gallery',
  command: 'insert.wordArt',
  choices: wordArtChoices(colors),
  button: tr('WordArt'),
  large: true,
});
