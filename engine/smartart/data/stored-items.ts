// The items of a diagram in its stored data, to be moved about. Whatever stays keeps all that its file says of it.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { textOfBody, typeText } from '#shapes/text/type-text.ts';
import type { NewId } from '#smartart/model/model-ids.ts';
import { writeOutEquations } from '#text/reading/written-out.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export type ItemType = 'node' | 'asst';

export interface StoredItem {
  readonly id: string;
  readonly point: LosslessNode;
  /** The transitions that lead to it and follow it. */
  readonly transitions: readonly LosslessNode[];
  /** What ties it to its parent; the document above all items has none. */
  readonly link?: LosslessNode;
  parent?: StoredItem | undefined;
  children: StoredItem[];
}

export const typeOf = ({ point }: StoredItem): ItemType =>
  attribute(point, 'type') === 'asst' ? 'asst' : 'node';

const textBody = (point: LosslessNode) => first(point, 't');

/** Its paragraphs as lines. */
export const textOf = ({ point }: StoredItem): string => textOfBody(textBody(point));

/** The items as a tree below their document. Ends in `write`, which puts the tree into the data. */
export class StoredItems {
  readonly document: StoredItem;
  readonly #root: LosslessNode;
  readonly #items = new Map<string, StoredItem>();
  readonly #newId: NewId;
  #language: string | undefined;

  /** `root` is the data's document element, to be changed; `language` that of new texts where the data has none. */
  constructor(root: LosslessNode, newId: NewId, language?: string) {
    this.#root = root;
    this.#newId = newId;
    this.#language = language;
    const points = new Map(walk(root, 'pt').map(point => [attribute(point, 'modelId') ?? '', point]));
    const document = [...points.values()].find(point => attribute(point, 'type') === 'doc');
    if (!document) throw new UserFacingError(tr('This diagram is damaged: its file has no items.'));
    const links = Map.groupBy(walk(root, 'cxn').filter(isParentLink), link => attribute(link, 'srcId') ?? '');
    const order = (link: LosslessNode) => Number(attribute(link, 'srcOrd') ?? 0);
    this.document = {
      id: attribute(document, 'modelId') ?? '',
      point: document,
      transitions: [],
      children: [],
    };
    const open = [this.document];
    for (let parent = open.pop(); parent; parent = open.pop()) {
      for (const link of (links.get(parent.id) ?? []).toSorted((a, b) => order(a) - order(b))) {
        const id = attribute(link, 'destId') ?? '';
        const point = points.get(id);
        if (!point || point === document || this.#items.has(id)) continue;
        const transitions = ['parTransId', 'sibTransId'].flatMap(
          name => points.get(attribute(link, name) ?? '') ?? [],
        );
        const item: StoredItem = { id, point, transitions, link, parent, children: [] };
        this.#items.set(id, item);
        parent.children.push(item);
        open.push(item);
      }
    }
  }

  find(id: string): StoredItem {
    const item = this.#items.get(id);
    if (!item) throw new UserFacingError(tr('This item of the diagram isn’t there any more.'));
    return item;
  }

  /** In reading order, each with its depth below the document from 0. */
  all(): readonly { readonly item: StoredItem; readonly level: number }[] {
    const below = (parent: StoredItem, level: number): { item: StoredItem; level: number }[] =>
      parent.children.flatMap(item => [{ item, level }, ...below(item, level + 1)]);
    return below(this.document, 0);
  }

  /** An item that stands nowhere yet. */
  create(type: ItemType = 'node'): StoredItem {
    const [id, link, before, after] = [this.#newId(), this.#newId(), this.#newId(), this.#newId()];
    const point = (
      modelId: string,
      more: Readonly<Record<string, string>>,
      set: Readonly<Record<string, string>>,
    ) =>
      create('dgm:pt', { modelId, ...more }, [
        create('dgm:prSet', set),
        create('dgm:spPr'),
        create('dgm:t', {}, [
          create('a:bodyPr'),
          create('a:lstStyle'),
          create('a:p', {}, [create('a:endParaRPr', { lang: this.language })]),
        ]),
      ]);
    const item: StoredItem = {
      id,
      point: point(id, type === 'asst' ? { type } : {}, { phldrT: '[Text]', phldr: '1' }),
      transitions: [
        point(before, { type: 'parTrans', cxnId: link }, {}),
        point(after, { type: 'sibTrans', cxnId: link }, {}),
      ],
      link: create('dgm:cxn', {
        modelId: link,
        srcId: '',
        destId: id,
        srcOrd: 0,
        destOrd: 0,
        parTransId: before,
        sibTransId: after,
      }),
      children: [],
    };
    this.#items.set(id, item);
    return item;
  }

  /** The language of the diagram's texts. */
  get language(): string {
    const marks = ['endParaRPr', 'rPr'].flatMap(name => walk(this.#root, name));
    this.#language ??= marks.map(mark => attribute(mark, 'lang')).find(Boolean) ?? 'en-US';
    return this.#language;
  }

  /** Puts the tree into the data. Presentation points and their links stay as they are. */
  write(): void {
    const [points, links] = ['ptLst', 'cxnLst'].map(name => opened(listIn(this.#root, name))) as [
      LosslessNode,
      LosslessNode,
    ];
    const items = this.all().map(({ item }) => item);
    const wanted = new Set([this.document, ...items].flatMap(each => [each.point, ...each.transitions]));
    const isOther = (point: LosslessNode) => attribute(point, 'type') === 'pres';
    keep(points, 'pt', point => isOther(point) || wanted.has(point), wanted);
    for (const { link, id, parent } of items) {
      setIfOther(link!, 'srcId', parent!.id);
      setIfOther(link!, 'srcOrd', String(parent!.children.findIndex(each => each.id === id)));
    }
    const ties = new Set(items.map(({ link }) => link!));
    keep(links, 'cxn', link => !isParentLink(link) || ties.has(link), ties);
  }
}

const isParentLink = (link: LosslessNode) => ['parOf', undefined].includes(attribute(link, 'type'));

function listIn(root: LosslessNode, name: string): LosslessNode {
  const known = first(root, name);
  if (known) return known;
  const made = create(`dgm:${name}`);
  const at = name === 'ptLst' ? 0 : root.children.indexOf(first(root, 'ptLst')!) + 1;
  opened(root).children.splice(at, 0, made);
  return made;
}

/** Takes out the elements that don't stay, and adds those that weren't there behind the last of their kind. */
export function keep(
  list: LosslessNode,
  name: string,
  stays: (each: LosslessNode) => boolean,
  wanted: ReadonlySet<LosslessNode>,
): void {
  const present = new Set(elements(list, name));
  const gone = new Set([...present].filter(each => !stays(each)));
  const added = [...wanted].filter(each => !present.has(each));
  if (gone.size === 0 && added.length === 0) return;
  list.children = [...list.children.filter(each => typeof each === 'string' || !gone.has(each)), ...added];
}

export function setIfOther(node: LosslessNode, name: string, value: string): void {
  if (attribute(node, name) !== value) setAttribute(node, name, value);
}

/** Writes what an item says; one without text shows the prompt of its layout while it is edited. */
export const setText = (item: StoredItem, text: string): void =>
  changeText(item, body => typeText(body, text));

/** Has `change` write the body with what an item says. */
export function changeText({ point }: StoredItem, change: (body: LosslessNode) => void): void {
  const body = textBody(point) ?? addedBody(point);
  const before = textOfBody(body);
  change(body);
  writeOutFormulas(body);
  const [text, set] = [textOfBody(body), first(point, 'prSet')];
  if (text === before || !set) return;
  if (text === '') setAttribute(set, 'phldr', '1');
  else removeAttribute(set, 'phldr');
}

/** Diagrams know no equations: other programs refuse them there. Each becomes text like that beside it. */
function writeOutFormulas(body: LosslessNode): void {
  for (const paragraph of elements(body, 'p'))
    writeOutEquations(paragraph, () => first(first(paragraph, 'r'), 'rPr'));
}

function addedBody(point: LosslessNode): LosslessNode {
  const body = create('dgm:t', {}, [create('a:bodyPr'), create('a:lstStyle'), create('a:p')]);
  const at = point.children.findIndex(each => typeof each !== 'string' && each.name.endsWith('extLst'));
  opened(point).children.splice(at < 0 ? point.children.length : at, 0, body);
  return body;
}
