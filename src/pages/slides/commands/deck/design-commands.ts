// How a presentation looks as a whole: its theme, the size of its slides, and what lies behind them.
import { kestro } from '#bridge/kestro.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { ThemeLook } from '#drawing/theme/write-theme.ts';
import { command } from '#pages/shared/commands/command.ts';
import { colorLook, fontLook, themeLook } from '#pages/shared/themes/offered-themes.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import { blobUri } from '#pages/slides/deck/deck-pictures.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { openSizeDialog, setSlideSize } from './size-dialog.tsx';
import { slideSizes } from './slide-sizes.ts';

export const sizeCommands = [...Object.keys(slideSizes).map(size => `size.${size}`), 'size.custom'];

type Theme = ThemeLook & { readonly themeName?: string; readonly themeArchive?: string };

/** Several chosen slides take a theme for themselves; else it is for all, or for the master in front. */
function applyTheme(view: SlidesView, name: string, theme: Theme | undefined): void {
  if (!theme) return;
  if (view.showsMasters) {
    const masterPath = surroundingsOf(view.deck, view.slide!).master!.id;
    void view.edit(name, [{ type: 'deck.applyTheme', slideIndex: 0, ...theme, masterPath }]);
    return;
  }
  const chosen = view.slideSelection;
  const slideIndices = chosen.length > 1 ? chosen : view.deck.slides.map(({ index }) => index);
  void view.edit(name, [{ type: 'deck.applyTheme', slideIndex: 0, ...theme, slideIndices }]);
}

function browse(view: SlidesView): void {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = '.thmx,.pptx,.potx,.pptm,.potm';
  input.onchange = async () => {
    const [file] = input.files ?? [];
    if (!file) return;
    try {
      const uri = await blobUri(file);
      const themeName = file.name.replace(/\.\w+$/, '');
      applyTheme(view, tr('Theme'), { themeName, themeArchive: uri.slice(uri.indexOf(',') + 1) });
    } catch (error) {
      await view.host.showError(error);
    }
  };
  input.click();
}

async function saveTheme(view: SlidesView): Promise<void> {
  try {
    const { operations = [] } = await view.save();
    await kestro().request(IPC.saveTheme, { docId: view.docId, slide: view.slide?.index ?? 0, operations });
  } catch (error) {
    await view.host.showError(error);
  }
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
    command('design.theme', tr('Themes'), name => applyTheme(view, tr('Theme'), themeLook(name ?? '')), {
      icon: 'DesignIdeas',
      enabled,
    }),
    command(
      'design.colors',
      tr('Theme Colors'),
      name => applyTheme(view, tr('Theme Colors'), colorLook(name ?? '')),
      {
        icon: 'Color',
        enabled,
        value: theme.colorSchemeName ?? '',
      },
    ),
    command(
      'design.fonts',
      tr('Theme Fonts'),
      name => applyTheme(view, tr('Theme Fonts'), fontLook(name ?? '')),
      {
        icon: 'TextFont',
        enabled,
        value: `${theme.fonts.heading.name} / ${theme.fonts.body.name}`,
      },
    ),
    command('design.browse', tr('Theme from File…'), () => browse(view), { icon: 'FolderOpen', enabled }),
    command('design.save', tr('Save Theme…'), () => saveTheme(view), { icon: 'Save', enabled: !!slide }),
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
