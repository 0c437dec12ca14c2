// How paragraphs are set, apart from their text and their sections. Two people may each have changed that.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';

type Properties = LosslessNode | undefined;

export const isSetting = (property: LosslessNode): boolean =>
  !anyLocalName(property, ['rPr', 'sectPr', 'pPrChange']);

const settingsIn = (properties: Properties): readonly LosslessNode[] =>
  properties ? elements(properties).filter(isSetting) : [];

export function isSetAlike(a: LosslessNode, b: LosslessNode): boolean {
  const [own, other] = [a, b].map(each => settingsIn(first(each, 'pPr')).map(serialize).join(''));
  return own === other;
}

/** Only the first one's reviewer set the paragraph in another way. */
export const isOwnSetting = (a: LosslessNode, b: LosslessNode): boolean =>
  first(first(a, 'pPr'), 'pPrChange') !== undefined && first(first(b, 'pPr'), 'pPrChange') === undefined;

/** The second one's settings; where another person changed the first ones, only what the second one's reviewer changed. */
export function joinedSettings(mine: Properties, theirs: Properties): readonly LosslessNode[] {
  const [own, other] = [first(mine, 'pPrChange'), first(theirs, 'pPrChange')];
  const wanted = settingsIn(theirs);
  if (!own || !other || attribute(own, 'author') === attribute(other, 'author')) return wanted;
  const before = settingsIn(first(other, 'pPr'));
  const textOf = (all: readonly LosslessNode[], name: string) =>
    all
      .filter(each => localName(each) === name)
      .map(serialize)
      .join('');
  const isChanged = (each: LosslessNode) => {
    const name = localName(each);
    return textOf(before, name) !== textOf(wanted, name);
  };
  return [...settingsIn(mine).filter(each => !isChanged(each)), ...wanted.filter(isChanged)];
}

/** The style that a paragraph has once it is set as both say. */
export function joinedStyle(a: LosslessNode, b: LosslessNode): string | undefined {
  const [mine, theirs] = [first(a, 'pPr'), first(b, 'pPr')];
  const settings = isOwnSetting(a, b) ? settingsIn(mine) : joinedSettings(mine, theirs);
  return attribute(
    settings.find(each => hasLocalName(each, 'pStyle')),
    'val',
  );
}

export const styleOf = (paragraph: LosslessNode): string | undefined =>
  attribute(first(first(paragraph, 'pPr'), 'pStyle'), 'val');
