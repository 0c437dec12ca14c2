// The ribbon's tab for selected shapes, lines, pictures and other objects on slides.

import type { ColorChoice, RibbonGroup, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu } from '#pages/shared/commands/ribbon-controls.ts';
import { type FormatKind, formatTab } from '#pages/shared/objects/format-tab.ts';
import { cropCommandIds } from '#pages/shared/pictures/crop-frames.ts';
import { letterGroup } from '#pages/slides/letters/letter-group.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';
import { tr } from '#types/tr.ts';
import { drawingGroup } from './drawing-commands.ts';
import { connectorMenu } from './object-commands.ts';
import { sketchMenu } from './sketch-commands.ts';

/**
 * Groups that depend on nothing but the kind, so they are built once when the module loads. A kind
 * without an entry gets none of these, since `shapeTab` falls back to an empty list. Groups that
 * need the theme's colors cannot stand here and are added in `shapeTab`.
 */
const ownGroups: Readonly<Partial<Record<FormatKind, readonly RibbonGroup[]>>> = {
  shape: [
    {
      label: tr('Text'),
      controls: [
        menu(
          tr('Fit Text'),
          'AutoFitHeight',
          ['fit.NONE', 'fit.TEXT_TO_FIT_SHAPE', 'fit.SHAPE_TO_FIT_TEXT'],
          true,
        ),
      ],
    },
  ],
  line: [{ label: tr('Connector'), controls: [menu(tr('Type'), 'Flow', connectorMenu, true)] }],
  picture: [
    {
      label: tr('Picture'),
      controls: [
        { kind: 'toggle', command: 'picture.crop', large: true },
        menu(tr('Crop To'), 'CropInterim', cropCommandIds, true),
        large('picture.change'),
      ],
    },
  ],
};

/**
 * Puts the tab together from what the kind allows. A shape gets the letter group before its Text
 * group, and a picture that holds a drawing gets the drawing group after its Picture group. A line
 * passes no sketch menu and has only its Connector group as its own.
 */
export const shapeTab = (
  kind: FormatKind,
  { colors }: SlideTheme,
  palette: readonly ColorChoice[],
  hasDrawing: boolean,
): RibbonTab =>
  formatTab({
    kind,
    palette,
    colors,
    told: [button('object.altText')],
    lines: kind === 'shape' || kind === 'picture' ? [sketchMenu] : [],
    own: [
      ...(kind === 'shape' ? [letterGroup(colors)] : []),
      ...(ownGroups[kind] ?? []),
      ...(kind === 'picture' && hasDrawing ? [drawingGroup(colors)] : []),
    ],
  });
