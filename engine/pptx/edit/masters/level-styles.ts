// What a person sets of the prompts on masters and layouts is meant for the slides: it goes to the list levels, from which
// their text takes its look.

import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart, idOf, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';

/** Of the text itself: they tell nothing of its look. */
const ownMarks = new Set(['lang', 'altLang', 'dirty', 'err', 'smtClean', 'bmk', 'noProof', 'lvl']);
const ownChildren = new Set(['hlinkClick', 'hlinkMouseOver', 'extLst']);

/** Moves the looks of a placeholder's prompts to the styles that slides inherit; other shapes keep theirs. */
export function lendLooksToSlides(scope: EditScope, part: string, shapeId: string): void {
  const id = scope.shapeId(part, shapeId);
  editPart(scope, part, root => {
    const shape = walk(root, 'sp').find(each => idOf(each) === id);
    const holder = shape && placeholderOf(shape);
    const body = first(shape, 'txBody');
    if (!holder || !body) return;
    const styles = stylesFor(root, attribute(holder, 'type') ?? 'obj') ?? ensure(body, 'a:lstStyle');
    const paragraphs = elements(body, 'p');
    for (const paragraph of paragraphs) lendParagraph(paragraph, styles, paragraphs.length === 1);
  });
}

/** A master's titles and texts have styles for all slides; everything else has a list style of its own. */
function stylesFor(root: LosslessNode, type: string): LosslessNode | undefined {
  const name = { title: 'titleStyle', body: 'bodyStyle' }[type];
  return localName(root) === 'sldMaster' && name ? first(first(root, 'txStyles'), name) : undefined;
}

function lendParagraph(paragraph: LosslessNode, styles: LosslessNode, isAlone: boolean): void {
  const properties = first(paragraph, 'pPr');
  const letters = elements(paragraph).filter(each => ['r', 'fld'].includes(localName(each)));
  // Most masters leave their footer empty: its look stands at the end of the line.
  const isEmpty = isAlone && letters.length === 0;
  const looks = isEmpty ? [first(paragraph, 'endParaRPr')] : letters.map(each => first(each, 'rPr'));
  const [look] = looks;
  const level = () => levelOf(styles, Number(attribute(properties, 'lvl') ?? 0));
  if (properties) lend([properties], level);
  // What only some of the letters have stays with them.
  if (look && looks.every(each => each !== undefined)) lend(looks, () => ensure(level(), 'a:defRPr'));
}

/** Moves what all of these elements say alike to another one. */
function lend(from: readonly LosslessNode[], to: () => LosslessNode): void {
  const [model, ...others] = from as readonly [LosslessNode, ...LosslessNode[]];
  for (const [name, value] of attributeEntries(model)) {
    const isShared =
      !name.includes(':') && !ownMarks.has(name) && others.every(each => attribute(each, name) === value);
    if (!isShared) continue;
    setAttribute(to(), name, value);
    for (const each of from) removeAttribute(each, name);
  }
  for (const child of elements(model)) {
    const text = serialize(child);
    const sameIn = (each: LosslessNode) => elements(each).find(other => serialize(other) === text);
    if (ownChildren.has(localName(child)) || !others.every(sameIn)) continue;
    for (const each of from) {
      const gone = sameIn(each);
      each.children = each.children.filter(other => other !== gone);
    }
    setChild(to(), child);
  }
}

/** The style of a level, made in its place when there is none. */
function levelOf(styles: LosslessNode, level: number): LosslessNode {
  const name = `lvl${level + 1}pPr`;
  const found = first(styles, name);
  if (found) return found;
  const made = create(`a:${name}`);
  const rank = (each: LosslessNode | string) =>
    typeof each === 'string'
      ? -1
      : localName(each) === 'extLst'
        ? 10
        : Number(/\d/.exec(localName(each)) ?? 0);
  const next = styles.children.findIndex(each => rank(each) > level + 1);
  opened(styles).children.splice(next < 0 ? styles.children.length : next, 0, made);
  return made;
}
