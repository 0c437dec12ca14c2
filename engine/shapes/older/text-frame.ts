// How text lies in an older (VML) shape: its margins, where it stands, its direction.
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import { vmlLength, vmlStyleOf } from './style.ts';

/** In points. */
export interface OlderTextFrame {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly anchor: 't' | 'ctr' | 'b';
  /** Missing when it runs level. */
  readonly vertical?: 'vert' | 'vert270';
  /** The shape grows with its text. */
  readonly fits: boolean;
}

const anchors: Readonly<Record<string, 'ctr' | 'b'>> = { middle: 'ctr', bottom: 'b' };

export function olderTextFrame(shape: XmlNode): OlderTextFrame {
  const textbox = child(shape, 'textbox');
  const styles = new Map([...vmlStyleOf(shape), ...vmlStyleOf(textbox)]);
  // Left, top, right and bottom, each of which may be left out.
  const inset = attr(textbox, 'inset').split(',');
  const side = (at: number, usual: number) => vmlLength(inset[at]) ?? usual;
  const isTurned = styles.get('layout-flow')?.startsWith('vertical');
  return {
    left: side(0, 7.2),
    top: side(1, 3.6),
    right: side(2, 7.2),
    bottom: side(3, 3.6),
    anchor: anchors[styles.get('v-text-anchor') ?? ''] ?? 't',
    ...(isTurned && { vertical: styles.get('mso-layout-flow-alt') === 'bottom-to-top' ? 'vert270' : 'vert' }),
    fits: styles.get('mso-fit-shape-to-text')?.toLowerCase() === 't',
  };
}
