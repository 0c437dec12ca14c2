// What readers of text need to know about where it stands. Parts of decks know all of it; other documents have neither
// pictures in their text nor links to slides.
import type { XmlNode } from '#core/xml/node.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import type { ThemeScheme } from '#drawing/theme/theme-scheme.ts';

export interface TextLinks {
  readonly hyperlink?: SlideLink;
  readonly hoverHyperlink?: SlideLink;
  readonly hyperlinkColor?: 'tx';
}

export interface TextSurroundings {
  /** The part that holds the text. */
  readonly path: string;
  /** How the part calls the theme's colors. */
  readonly colors: ColorContext;
  readonly theme: Pick<ThemeScheme, 'fonts'>;
  readonly pictures?: {
    /** The picture behind a part's relationship. */
    embedded(
      part: string,
      relationshipId: string | undefined,
    ): { readonly imageData: string; readonly imageContentType: string } | undefined;
    /** In pixels. */
    shownSize(
      part: string,
      relationshipId: string | undefined,
    ): { readonly width: number; readonly height: number } | undefined;
  };
  /** Where run properties of a part lead. */
  readonly links?: (properties: XmlNode | undefined, part: string) => TextLinks;
}
