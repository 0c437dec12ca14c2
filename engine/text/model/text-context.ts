// What laying out text needs to know beside the text. Slides make it from their build context; drawings of other
// documents, which have no fields, give it themselves.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import type { SlideTextRun } from '#drawing/model/text.ts';
import type { ScriptFaces } from '#drawing/theme/script-faces.ts';
import type { PrintedLink } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export interface FontContext {
  readonly colors: ColorsBySlot;
  /** The typeface and color of text that states none. */
  readonly family: string;
  readonly color: string;
  /** Those of the theme. */
  readonly faces?: { readonly major: ThemeFaces; readonly minor: ThemeFaces };
}

type ThemeFaces = ScriptFaces & { readonly latin?: string };

export interface TextContext extends FontContext {
  readonly measure: TextMeasurer;
  readonly pictureUri?: (imageData: string, contentType: string | undefined) => string | undefined;
  /** What a field shows now; nothing where its stored text stands. */
  readonly fieldText?: (run: SlideTextRun) => string | undefined;
  /** Where a link leads on paper; without it, only web addresses lead anywhere. */
  readonly linkOf?: (link: SlideLink) => PrintedLink | undefined;
}
