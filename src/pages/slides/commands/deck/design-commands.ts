// How a presentation looks as a whole: its theme, the size of its slides, and what lies behind them.

import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { ThemeFields } from '#drawing/theme/theme-fields.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { isDarkVariant, themeLook } from '#pages/shared/themes/offered-themes.ts';
import { chooseThemeFile } from '#pages/shared/themes/theme-commands.ts';
import type { ThemeEditor } from '#pages/shared/themes/theme-editor.ts';
import { editable, type OfSlides } from '#pages/slides/commands/command-list.ts';
import { editSlides, hideGraphics, setBackground } from '#pages/slides/panes/slide-background.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { fitsTexts } from '#pages/slides/typing/text-target.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import { tr } from '#types/tr.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { backgroundStyle, styleInFront } from './background-styles.ts';
import { openFixedColors } from './fixed-colors.ts';
import { openSizeDialog, setSlideSize } from './size-dialog.tsx';
import { slideSizes } from './slide-sizes.ts';
import { allSlides, slidesFor } from './theme-scope.ts';
import { hasVariants, learnVariants, variantLook } from './theme-variants.ts';

/**
 * Turns choices about theme, slide size and background into edits of the deck. Every theme change
 * made here, from the gallery, a file, a variant or the theme editor, ends in applyTheme, which
 * decides whether the master in front or a list of slides gets it. The background commands mostly
 * go through editSlides, with one operation for each slide index. The state shown for a command is
 * read from the slide in front, even where its edit reaches further.
 */
export const sizeMenu = [...Object.keys(slideSizes).map(size => `size.${size}`), 'size.custom'];

/** For the master in front where masters are shown, else for these slides. */
function applyTheme(
  view: SlideTools,
  name: string,
  { themeFile, ...look }: ThemeFields & { readonly darkGround?: boolean },
  slideIndices: readonly number[],
): void {
  if (themeFile !== undefined) learnVariants(themeFile);
  // The order of the spreads matters: darkGround false comes first, so a look that brings its own
  // darkGround overrides it. It is added only for a look with a family, and only if one of the
  // slides has a dark variant now.
  const theme = {
    // Other themes are light again.
    ...(look.family && slideIndices.some(index => isDarkSlide(view.deck, index)) && { darkGround: false }),
    ...look,
    ...(themeFile !== undefined && { themeArchive: themeFile }),
  };
  // While masters are shown, the list of slides no longer limits the edit; the master of the slide
  // in front does. This needs a slide, which the commands and the theme editor make sure of by
  // being disabled or read-only without one.
  const scope = view.showsMasters
    ? { masterPath: surroundingsOf(view.deck, view.slide!).master!.id }
    : { slideIndices };
  const completedBy = fitsTexts(view);
  void view.edit([{ type: 'deck.applyTheme', slideIndex: 0, ...theme, ...scope }], { name, completedBy });
}

const isDarkSlide = (deck: DeckModel, index: number) =>
  isDarkVariant(surroundingsOf(deck, deck.slides[index]!).theme.family);

/** For a theme of the gallery, or for one from a file where none is given. */
const themeFor =
  (slidesOf: (view: SlideTools) => readonly number[]) =>
  ({ view }: OfSlides, name?: string): void => {
    // The slides are looked up when a theme is taken, not when the command starts, so a theme from
    // a file goes to the slides that are meant at that moment.
    const take = (step: string, theme: ThemeFields) => applyTheme(view, step, theme, slidesOf(view));
    if (name === undefined) chooseThemeFile({ ...slideTheme(view), changeTheme: take });
    else take(tr('Theme'), themeLook(name) ?? {});
  };

/**
 * With masters shown, applyTheme ignores which slides were asked for, so a choice between all and
 * selected slides would mean nothing.
 */
const offMasters = ({ view, enabled }: OfSlides & { readonly enabled: boolean }) => ({
  enabled: enabled && !view.showsMasters,
});

/** What the gallery of themes offers for each. */
export const themeTileMenu = ['design.themeAll', 'design.themeSelected', 'design.browseSelected'];

export const themeScopeCommands = commandTable(editable, [
  {
    id: 'design.variant',
    label: tr('Variants'),
    icon: 'DesignIdeas',
    now: ({ view, enabled }) => {
      const { family } = themeInFront(view);
      // The variant is a number in the theme but text in the gallery; run turns it back with
      // Number. A theme without a family or variant gives an empty value.
      return {
        enabled: enabled && hasVariants(family),
        value: String(family?.variant ?? ''),
      };
    },
    run: ({ view }, variant) => {
      const look = variantLook(themeInFront(view).family, Number(variant));
      // A variant for which no look is found changes nothing.
      if (look) applyTheme(view, tr('Variant'), look, slidesFor(view, 'variant'));
    },
  },
  {
    id: 'design.themeAll',
    label: tr('Apply to All Slides'),
    now: offMasters,
    run: themeFor(allSlides),
  },
  {
    id: 'design.themeSelected',
    label: tr('Apply to Selected Slides'),
    now: offMasters,
    run: themeFor(view => view.slideSelection),
  },
  {
    id: 'design.browseSelected',
    label: tr('Theme from File for Selected Slides…'),
    now: offMasters,
    // The name that a tile hands over is dropped on purpose: themeFor asks for a file only when it
    // gets no name. Passing it on would make this the same as design.themeSelected.
    run: ({ view }) => themeFor(({ slideSelection }) => slideSelection)({ view }),
  },
]);

/**
 * Without a slide the deck's own theme stands in, so the state of the commands can still be worked
 * out.
 */
const themeInFront = ({ slide, deck }: SlideTools) =>
  slide ? surroundingsOf(deck, slide).theme : deck.theme;

/** The theme of the slide in front. */
export function slideTheme(view: SlideTools): ThemeEditor {
  // What is read here is a snapshot of the theme in front, while changeTheme acts on the view as
  // it is when called. Without a slide the editor is read-only and its slide index falls back to
  // 0.
  const { slide } = view;
  const { colorSchemeName, fonts, colors, family } = themeInFront(view);
  return {
    docId: view.docId,
    host: view.host,
    readOnly: view.readOnly || !slide,
    slide: slide?.index ?? 0,
    theme: { colorSchemeName, heading: fonts.heading.name, body: fonts.body.name, family },
    colors,
    openDialog: dialog => view.openDialog(dialog),
    copy: () => view.copy(),
    changeTheme(step, change) {
      // A change that brings a file or a family replaces the theme as a whole and takes the
      // 'design' scope. One that has neither, such as other colors or fonts alone, takes the
      // 'look' scope.
      const isOther = change.themeFile !== undefined || change.family !== undefined;
      applyTheme(view, step, change, slidesFor(view, isOther ? 'design' : 'look'));
    },
  };
}

/**
 * The size belongs to the deck, so unlike the other tables this one does not ask for a slide and
 * works in an empty presentation too.
 */
export const sizeCommands = commandTable(
  (view: SlideTools) => ({ view, enabled: !view.readOnly }),
  [
    ...Object.entries(slideSizes).map(([id, { label, width, height }]) => ({
      id: `size.${id}`,
      label,
      now: ({ view }: OfSlides) => ({ checked: isSize(view, width, height) }),
      run: ({ view }: OfSlides) => setSlideSize(view, width, height),
    })),
    { id: 'size.custom', label: tr('Custom Slide Size…'), run: ({ view }) => openSizeDialog(view) },
  ],
);

function isSize({ deck: { dimensions } }: SlideTools, width: number, height: number): boolean {
  // Sizes less than one unit apart count as the same, so rounding does not uncheck an entry: 959.6
  // matches 960, while 959 does not.
  const isNear = (one: number, other: number) => Math.abs(one - other) < 1;
  return isNear(dimensions.width, width) && isNear(dimensions.height, height);
}

/**
 * A shape counts as locked if it can't be selected or can't be moved; other locks don't matter
 * here. The slide index has to exist in the deck.
 */
const lockedIn = ({ deck }: SlideTools, slide: number): readonly string[] =>
  deck.slides[slide]!.shapes.filter(({ locks }) => locks?.select || locks?.move).map(({ id }) => String(id));

const masterTheme = ({ slide, deck }: SlideTools) => surroundingsOf(deck, slide!).theme;

function backgroundColor({ slide, deck }: SlideTools): string | undefined {
  const { type, color } = slide?.backgroundFill ?? {};
  // Only a solid fill has one color to show. Gradients, pictures and a missing fill give
  // undefined, which the command shows as an empty value.
  return slide && type === 'solid'
    ? resolveColorText(color, surroundingsOf(deck, slide).theme.colors)
    : undefined;
}

export const backgroundCommands = commandTable(editable, [
  {
    id: 'slide.background',
    label: tr('Background Color'),
    icon: 'ColorBackground',
    now: ({ view }) => ({ value: backgroundColor(view) ?? '' }),
    // Both 'none' and a call without a color pass null in place of a fill.
    run: ({ view }, color = 'none') =>
      setBackground(view, color === 'none' ? null : { type: 'solid', color }),
  },
  {
    id: 'slide.backgroundStyle',
    label: tr('Background Styles'),
    icon: 'ColorBackground',
    now: ({ view }) => ({ value: view.slide ? styleInFront(view, masterTheme(view)) : '' }),
    // An empty or missing value does nothing, since there is no style to read from it.
    run: ({ view }, value) =>
      value
        ? editSlides(view, slideIndex => ({
            type: 'slide.backgroundStyle',
            slideIndex,
            ...backgroundStyle(value),
          }))
        : undefined,
  },
  {
    id: 'slide.recolor',
    label: tr('Recolor Slide'),
    icon: 'ColorFill',
    // The value stays empty because recoloring is done once and leaves no current color to show.
    now: ({ view, enabled }) => ({ enabled: enabled && !view.showsMasters, value: '' }),
    // Each slide is sent with its own locked shapes, as the ids are looked up slide by slide.
    run: ({ view }, color = 'theme:accent1') =>
      editSlides(view, slideIndex => ({
        type: 'slide.recolor',
        slideIndex,
        color,
        lockedShapeIds: lockedIn(view, slideIndex),
      })),
  },
  {
    id: 'slide.fixColors',
    label: tr('Replace Theme Colors…'),
    icon: 'PaintBucket',
    now: ({ view, enabled }) => ({ enabled: enabled && view.slide !== undefined && !view.showsMasters }),
    run: ({ view }) => openFixedColors(view, slide => lockedIn(view, slide)),
  },
  {
    id: 'slide.graphics',
    label: tr('Hide Background Graphics'),
    icon: 'ImageOff',
    now: ({ view }) => ({ checked: view.slide?.hideBackgroundGraphics === true }),
    // The slide in front decides: the new state is the opposite of its own, and a slide that says
    // nothing counts as showing the graphics.
    run: ({ view }) => hideGraphics(view, view.slide?.hideBackgroundGraphics !== true),
  },
  {
    id: 'slide.resetColors',
    label: tr('Use the Theme’s Colors'),
    icon: 'ArrowReset',
    // There is something to reset only if the slide in front has a color map of its own.
    now: ({ enabled, view }) => ({
      enabled: enabled && view.slide?.colorMap !== undefined && !view.showsMasters,
    }),
    run: ({ view }) => editSlides(view, slideIndex => ({ type: 'slide.resetColorOverride', slideIndex })),
  },
]);
