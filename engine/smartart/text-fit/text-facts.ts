// What a diagram's data and layout say of the texts in its saved drawing, for whoever fits these to other fonts.
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  descendants,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { picturePlaces } from '#smartart/model/picture-places.ts';
import { type ContentPoint, paragraphsOf, readModel } from '#smartart/model/read-model.ts';

type Side = 'left' | 'top' | 'right' | 'bottom';

export interface TextFacts {
  /** The id of the item that the shape belongs to. */
  readonly item?: string | undefined;
  /** The sides whose margin follows the size of the text. */
  readonly margins?: Readonly<Partial<Record<Side, boolean>>> | undefined;
  /** Somebody chose the size: it stays, whether the text fits or not. */
  readonly isSized: boolean;
  /** What asks for the text that the shape doesn't have yet. */
  readonly prompt?: string | undefined;
  /** The layout keeps the shape for a picture. */
  readonly takesPicture: boolean;
}

const sides: Readonly<Record<string, Side>> = {
  lMarg: 'left',
  tMarg: 'top',
  rMarg: 'right',
  bMarg: 'bottom',
};

/** By the model ids that shapes of the drawing have. */
export function textFacts(data: XmlNode, layout: XmlNode): ReadonlyMap<string, TextFacts> {
  const byName = new Map(
    descendants(layout, 'layoutNode').map(node => [attr(node, 'name'), marginsIn(child(node, 'constrLst'))]),
  );
  const forPictures = picturePlaces(data, layout);
  const shown = readModel(data)?.shown;
  const points = descendants(data, 'pt').filter(point => attr(point, 'type') === 'pres');
  return new Map(
    points.map(point => {
      const id = attr(point, 'modelId');
      const set = child(point, 'prSet');
      const margins = byName.get(attr(set, 'presName'));
      const takesPicture = forPictures.has(id);
      const items = shown?.get(id) ?? [];
      const item = items[0]?.id ?? attrIfAny(set, 'presAssocID');
      return [id, { item, margins, isSized: isSized(items), prompt: promptOf(items), takesPicture }];
    }),
  );
}

function promptOf(items: readonly ContentPoint[]): string | undefined {
  const [set] = items.map(({ stored }) => child(stored, 'prSet'));
  const isOpen = booleanAttr(set, 'phldr') === true && items.every(item => paragraphsOf(item).length === 0);
  return isOpen ? attr(set, 'phldrT', '[Text]') : undefined;
}

function isSized(items: readonly ContentPoint[]): boolean {
  const runs = items.flatMap(paragraphsOf).flatMap(paragraph => children(paragraph, 'r'));
  const written = runs.filter(run => textContent(run) !== '');
  return written.length > 0 && written.every(run => attrIfAny(child(run, 'rPr'), 'sz') !== undefined);
}

function marginsIn(constraints: XmlNode | undefined): TextFacts['margins'] {
  const found = children(constraints, 'constr').flatMap(constraint => {
    const side = sides[attr(constraint, 'type')];
    const isOwn = attr(constraint, 'for', 'self') === 'self' && attr(constraint, 'refType') === 'primFontSz';
    return side && isOwn ? [[side, true] as const] : [];
  });
  return found.length > 0 ? Object.fromEntries(found) : undefined;
}
