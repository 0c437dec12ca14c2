// Walks a layout definition over the items of a diagram: which shapes there are, and what rules place them.
import {
  attr,
  attrIfAny,
  child,
  childElements,
  children,
  descendants,
  type XmlNode,
} from '#core/xml/node.ts';
import {
  type ContentPoint,
  type DiagramModel,
  isItem,
  paragraphsOf,
  presentationKey,
} from '#smartart/model/read-model.ts';
import {
  applicable,
  selectPoints,
  type Variables,
  variableDefaults,
  variableValue,
} from './select-points.ts';

/** A place in the drawing: a shape, or a room that holds others. */
export interface PresentationNode {
  readonly name: string;
  readonly point: ContentPoint;
  readonly parent?: PresentationNode;
  readonly children: PresentationNode[];
  /** How it places its children or its text, such as "lin" or "tx". */
  readonly algorithm: string;
  readonly parameters: Readonly<Record<string, string>>;
  readonly constraints: readonly XmlNode[];
  readonly rules: readonly XmlNode[];
  /** The shape to draw; nothing for a mere room. */
  readonly shape?: XmlNode;
  /** The items that it presents, and of them those with text. */
  readonly items: readonly ContentPoint[];
  readonly texts: readonly ContentPoint[];
  readonly styleLabel: string;
  readonly moveWith: string;
  /** The variables that the definition gives to it, such as how many items it may hold. */
  readonly variables: readonly XmlNode[];
  /** What the file keeps for it: moves, sizes and looks set by hand. */
  readonly stored?: XmlNode;
}

/** More places than any diagram has that somebody could read. */
const maxNodes = 20_000;

/** The places of a diagram as a tree; nothing when the definition has none. Fails for endless definitions. */
export function walkLayout(definition: XmlNode, model: DiagramModel): PresentationNode | undefined {
  const root = child(definition, 'layoutNode');
  return root && new Walk(definition, model).node(root, model.document, variableDefaults, undefined);
}

class Walk {
  readonly #loops: ReadonlyMap<string, XmlNode>;
  readonly #model: DiagramModel;
  readonly #used = new Map<string, number>();
  #count = 0;
  #steps = 0;

  constructor(definition: XmlNode, model: DiagramModel) {
    this.#loops = new Map(descendants(definition, 'forEach').map(loop => [attr(loop, 'name'), loop]));
    this.#model = model;
  }

  node(
    element: XmlNode,
    point: ContentPoint,
    inherited: Variables,
    parent: PresentationNode | undefined,
  ): PresentationNode {
    if (++this.#count > maxNodes) throw new RangeError('The diagram has too many shapes');
    const name = attr(element, 'name');
    const stored = this.#storedFor(point, name);
    const variables = {
      ...inherited,
      ...valuesOf(child(element, 'varLst')),
      ...valuesOf(child(child(stored, 'prSet'), 'presLayoutVars')),
    };
    const content = applicable(childElements(element), point, variables);
    const first = (kind: string) => content.find(each => each.name === kind);
    const algorithm = first('alg');
    const shape = content.find(each => each.name === 'shape' && attr(each, 'type') !== '');
    const presentation = first('presOf');
    // A definition that doesn't say what a place shows leaves it to the diagram's own data.
    const kept = () => this.#model.shown.get(attr(stored, 'modelId')) ?? [];
    const items = presentation ? selectPoints(presentation, point) : kept();
    const node: PresentationNode = {
      name,
      point,
      ...(parent && { parent }),
      children: [],
      algorithm: attr(algorithm, 'type', 'composite'),
      parameters: Object.fromEntries(
        children(algorithm, 'param').map(each => [attr(each, 'type'), attr(each, 'val')]),
      ),
      constraints: content.filter(each => each.name === 'constrLst').flatMap(childElements),
      rules: content.filter(each => each.name === 'ruleLst').flatMap(childElements),
      ...(shape && attr(shape, 'type') !== 'none' && { shape }),
      items,
      texts: items.filter(each => paragraphsOf(each).length > 0),
      styleLabel:
        attr(child(stored, 'prSet'), 'presStyleLbl') || attr(element, 'styleLbl') || labelOf(point, shape),
      moveWith: attr(element, 'moveWith'),
      variables: childElements(child(element, 'varLst')),
      ...(stored && { stored }),
    };
    this.#members(content, point, variables, node);
    return node;
  }

  #members(
    content: readonly XmlNode[],
    point: ContentPoint,
    variables: Variables,
    parent: PresentationNode,
  ): void {
    for (const element of content) {
      if (element.name === 'layoutNode') {
        parent.children.push(this.node(element, point, variables, parent));
      } else if (element.name === 'forEach') {
        const other = attrIfAny(element, 'ref');
        const loop = (other ? this.#loops.get(other) : undefined) ?? element;
        for (const each of selectPoints(loop, point)) {
          // A loop may lead back to itself without ever making a shape.
          if (++this.#steps > maxNodes * 10) throw new RangeError('The diagram has no end');
          this.#members(applicable(childElements(loop), each, variables), each, variables, parent);
        }
      }
    }
  }

  /** One item may have several places of one name; the file keeps them in order. */
  #storedFor(point: ContentPoint, name: string): XmlNode | undefined {
    const key = presentationKey(point.id, name);
    const used = this.#used.get(key) ?? 0;
    this.#used.set(key, used + 1);
    return this.#model.presentation.get(key)?.[used];
  }
}

function valuesOf(variables: XmlNode | undefined): Variables {
  return Object.fromEntries(childElements(variables).map(each => [each.name, variableValue(each)]));
}

function labelOf(point: ContentPoint, shape: XmlNode | undefined): string {
  const level = Math.min(4, Math.max(0, point.depth));
  const isLine = attrIfAny(shape, 'type') === 'conn';
  if (point.type === 'parTrans') return isLine ? `parChTrans1D${level}` : 'parChTrans2D1';
  if (point.type === 'sibTrans') return 'sibTrans2D1';
  if (point.type === 'asst') return `asst${Math.max(0, level - 1)}`;
  return isItem(point) ? `node${Math.max(1, level)}` : 'node1';
}

/** The node and all below it, in order. */
export function* withDescendants(node: PresentationNode): Generator<PresentationNode> {
  yield node;
  for (const each of node.children) yield* withDescendants(each);
}
