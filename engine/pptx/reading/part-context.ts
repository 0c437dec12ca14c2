// What the readers of one slide, layout or master need to know about where they are.
import type { ColorContext } from '#drawing/colors/read-color.ts';
import type { ThemeStyles } from '#drawing/theme/theme-styles.ts';
import type { TextSurroundings } from '#text/reading/text-surroundings.ts';
import type { DeckPackage } from './package/deck-package.ts';
import type { PictureStore } from './pictures/picture-store.ts';
import type { TableStyles } from './tables/table-styles.ts';

/** What all parts of one deck share. */
export interface DeckContext extends Pick<TextSurroundings, 'links'> {
  readonly package: DeckPackage;
  readonly pictures: PictureStore;
  /** The deck's slides in order, to which links inside it lead. */
  readonly slidePaths: readonly string[];
  readonly tableStyles: TableStyles;
}

export interface PartContext extends DeckContext {
  readonly path: string;
  /** How the part calls the theme's colors. */
  readonly colors: ColorContext;
  readonly theme: ThemeStyles;
}
