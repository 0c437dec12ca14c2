// Where something lies beside the text, in the older markup of drawings.
import { type Floating, placeNames, wrappingOf } from './placement.ts';

const twipsPerPoint = 20;

/** As declarations of its style. */
export function olderPlace(floating: Floating): readonly string[] {
  const { across, down } = placeNames(floating);
  const { anchor, rect, layer } = floating;
  // The alignment is declared only when there is one; column and paragraph are both called text
  // here.
  const side = (name: string, from: string, align: string | undefined) => [
    ...(align ? [`mso-position-${name}:${align}`] : []),
    `mso-position-${name}-relative:${from === 'column' || from === 'paragraph' ? 'text' : from}`,
  ];
  // A side replaces the distance, which is then 0; otherwise 1440 twips give 72pt. What lies below
  // the text gets a negative z-index that keeps the order of layers: layer 5 becomes -251658747.
  return [
    'position:absolute',
    `margin-left:${across.side ? 0 : rect.left / twipsPerPoint}pt`,
    `margin-top:${down.side ? 0 : rect.top / twipsPerPoint}pt`,
    `z-index:${anchor.below ? layer - 251_658_752 : layer}`,
    ...side('horizontal', across.from, across.side),
    ...side('vertical', down.from, down.side),
  ];
}

/** How text runs around it. */
export function olderWrap({ anchor }: Floating): string {
  const { type, sides } = wrappingOf(anchor);
  // Both sides is left unsaid; only a narrower choice is written.
  const side = sides === 'bothSides' ? '' : ` side="${sides}"`;
  return `<w10:wrap xmlns:w10="urn:schemas-microsoft-com:office:word" type="${type}"${side}/>`;
}
