import type { XmlNode } from '#core/xml/node.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { TextWidths } from '#smartart/model/letter-widths.ts';

/** The document elements of a diagram's parts. */
export interface DiagramParts {
  readonly data: XmlNode;
  readonly layout: XmlNode;
  readonly quickStyle?: XmlNode | undefined;
  readonly colors?: XmlNode | undefined;
  /** The theme's colors: without them, those between two colors of a list are one of the two. */
  readonly theme?: ColorsBySlot | undefined;
  /** Of the font that its texts have; that of most diagrams is meant where nobody can measure. */
  readonly widthOf?: TextWidths | undefined;
}
