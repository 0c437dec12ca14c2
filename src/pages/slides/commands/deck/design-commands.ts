// How a presentation looks as a whole: its theme, the size of its slides, and what lies behind them.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { ThemeFields } from '#drawing/theme/theme-fields.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { ThemeEditor } from '#pages/shared/themes/theme-commands.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { openSizeDialog, setSlideSize } from './size-dialog.tsx';
import { slideSizes } from './slide-sizes.ts';

export const sizeCommands = [...Object.keys(slideSizes).map(size => `size.${size}`), 'size.custom'];

/** Several chosen slides take a theme for themselves; else it is for all, or for the master in front. */
function applyTheme(view: SlidesView, name: string, { themeFile, ...look }: ThemeFields): void {
  const theme = { ...look, ...(themeFile !== undefined && { themeArchive: themeFile }) };
  if (view.showsMasters) {
    const masterPath = surroundingsOf(view.deck, view.slide!).master!.id;
    void view.edit(name, [{ type: 'deck.applyTheme', slideIndex: 0, ...theme, masterPath }]);
    return;
  }
  const chosen = view.slideSelection;
  const slideIndices = chosen.length > 1 ? chosen : view.deck.slides.map(({ index }) => index);
  void view.edit(name, [{ type: 'deck.applyTheme', slideIndex: 0, ...theme, slideIndices }]);
}

/** The theme of the slide in front. */
export function slideTheme(view: SlidesView): ThemeEditor {
  const { slide, deck } = view;
  const { colorSchemeName, fonts } = slide ? surroundingsOf(deck, slide).theme : deck.theme;
  return {
    docId: view.docId,
    host: view.host,
    readOnly: view.readOnly || !slide,
    slide: slide?.index ?? 0,
    theme: { colorSchemeName, heading: fonts.heading.name, body: fonts.body.name },
    copy: () => view.copy(),
    changeTheme: (step, change) => applyTheme(view, step, change),
  };
}

export const designCommands: CommandArea = view => {
  const { slide, readOnly, deck } = view;
  const enabled = slide !== undefined && !readOnly;
  const forEach = (name: string, operation: (slideIndex: number) => DeckOperation) =>
    view.edit(name, view.slideSelection.map(operation));
  const theme = slide ? surroundingsOf(deck, slide).theme : deck.theme;
  const background = slide?.backgroundFill;
  const isSize = (width: number, height: number) =>
    Math.abs(deck.dimensions.width * pointsPerPixel - width) < 1 &&
    Math.abs(deck.dimensions.height * pointsPerPixel - height) < 1;
  return [
    ...Object.entries(slideSizes).map(([id, { label, width, height }]) =>
      command(`size.${id}`, label, () => setSlideSize(view, width, height), {
        enabled: !readOnly,
        checked: isSize(width, height),
      }),
    ),
    command('size.custom', tr('Custom Slide Size…'), () => openSizeDialog(view), { enabled: !readOnly }),
    command(
      'slide.background',
      tr('Background Color'),
      color =>
        forEach(tr('Background'), slideIndex => ({
          type: 'slide.background',
          slideIndex,
          fill: !color || color === 'none' ? null : { type: 'solid', color },
        })),
      {
        icon: 'ColorBackground',
        enabled,
        value: background?.type === 'solid' ? (resolveColorText(background.color, theme.colors) ?? '') : '',
      },
    ),
    command(
      'slide.graphics',
      tr('Hide Background Graphics'),
      () => {
        const hidden = slide?.hideBackgroundGraphics !== true;
        void forEach(tr('Background Graphics'), slideIndex => ({
          type: 'slide.masterShapes',
          slideIndex,
          hidden,
        }));
      },
      { icon: 'ImageOff', enabled, checked: slide?.hideBackgroundGraphics === true },
    ),
    command(
      'slide.resetColors',
      tr('Use the Theme’s Colors'),
      () => forEach(tr('Reset Colors'), slideIndex => ({ type: 'slide.resetColorOverride', slideIndex })),
      { icon: 'ArrowReset', enabled: enabled && slide.colorMap !== undefined && !view.showsMasters },
    ),
  ];
};
