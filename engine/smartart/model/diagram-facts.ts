// What an editor shows of a diagram beside its drawing: its items as an outline, and how it is laid out and colored.
import { attr, attrIfAny, child, children, descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import { type ContentPoint, isItem, readModel } from './read-model.ts';

export interface KnownItem {
  readonly id: string;
  /** 0 for the topmost. */
  readonly level: number;
  /** Its paragraphs as lines. */
  readonly text: string;
  /** An assistant stands beside its manager. */
  readonly type?: 'asst';
  /** How those below it hang in an organization chart. */
  readonly branch?: string;
}

export interface DiagramFacts {
  /** In reading order. */
  readonly items: readonly KnownItem[];
  readonly layoutId: string;
  readonly styleId: string;
  readonly colorsId: string;
  readonly fromRight: boolean;
}

/** From the data part; nothing where that is damaged. */
export function diagramFacts(data: XmlNode): DiagramFacts | undefined {
  const model = readModel(data);
  if (!model) return undefined;
  const branches = branchesIn(data);
  const set = child(model.document.stored, 'prSet');
  const below = (parent: ContentPoint): KnownItem[] =>
    parent.line.filter(isItem).flatMap(point => {
      const branch = branches.get(point.id);
      const item: KnownItem = {
        id: point.id,
        level: point.depth - 1,
        text: textOf(point),
        ...(point.type === 'asst' && { type: point.type }),
        ...(branch && { branch }),
      };
      return [item, ...below(point)];
    });
  return {
    items: below(model.document),
    layoutId: attr(set, 'loTypeId'),
    styleId: attr(set, 'qsTypeId'),
    colorsId: attr(set, 'csTypeId'),
    fromRight: descendants(data, 'dir').some(each => attr(each, 'val') === 'rev'),
  };
}

const textOf = ({ stored }: ContentPoint): string => children(child(stored, 't'), 'p').map(lineOf).join('\n');

const lineOf = (paragraph: XmlNode): string =>
  paragraph.children
    .map(each => {
      if (each.name === 'br') return '\n';
      return each.name === 'r' || each.name === 'fld' ? children(each, 't').map(textContent).join('') : '';
    })
    .join('');

function branchesIn(data: XmlNode): ReadonlyMap<string, string> {
  return new Map(
    descendants(data, 'prSet').flatMap(set => {
      const branch = child(child(set, 'presLayoutVars'), 'hierBranch');
      return branch ? [[attr(set, 'presAssocID'), attrIfAny(branch, 'val') ?? 'std'] as const] : [];
    }),
  );
}
