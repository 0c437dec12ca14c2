// Writes imported text as paragraphs of a Word document.
import type { XmlNode } from '#core/xml/node.ts';

export interface RunStyle {
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
}

export const wordElement = (
  name: string,
  children: readonly XmlNode[] = [],
  attributes: XmlNode['attributes'] = {},
): XmlNode => ({ name, attributes, children, text: '' });

const textNode = (text: string): XmlNode => ({ name: '#text', attributes: {}, children: [], text });

function run(text: string, style: RunStyle = {}): XmlNode {
  const props = [
    ...(style.bold ? [wordElement('b')] : []),
    ...(style.italic ? [wordElement('i')] : []),
    ...(style.underline ? [wordElement('u', [], { val: 'single' })] : []),
  ];
  return wordElement('r', [...(props.length > 0 ? [wordElement('rPr', props)] : []), ...textPieces(text)]);
}

/** What a run holds for a text: tabs and line ends are elements of their own. */
export const textPieces = (text: string): readonly XmlNode[] =>
  text
    .split(/([\t\n])/)
    .filter(Boolean)
    .map(piece => {
      if (piece === '\t') return wordElement('tab');
      return piece === '\n' ? wordElement('br') : wordElement('t', [textNode(piece)], { space: 'preserve' });
    });

const styleKey = ({ bold, italic, underline }: RunStyle) =>
  `${bold ? 'b' : ''}${italic ? 'i' : ''}${underline ? 'u' : ''}`;

export interface ParagraphBuilder {
  readonly blocks: XmlNode[];
  /** Adds text to the current paragraph; an empty text only marks it as begun. */
  readonly add: (text: string, style?: RunStyle) => void;
  /** Adds a run as it stands. */
  readonly put: (run: XmlNode) => void;
  /** Gives the current paragraph a style. */
  readonly style: (id: string) => void;
  /** The current paragraph is an item of a list within so many others; its text stands behind a tab. */
  readonly item: (depth: number) => void;
  /** Ends the current paragraph; one without text is kept only with `force`, and when something was added. */
  readonly end: (force?: boolean) => void;
}

/** Twentieths of a point by which items stand further in than those around them. */
const STEP = 360;

export function paragraphBuilder(): ParagraphBuilder {
  const blocks: XmlNode[] = [];
  let runs: ({ text: string; readonly style: RunStyle } | XmlNode)[] = [];
  let styleId: string | undefined;
  let depth: number | undefined;
  let started = false;
  return {
    blocks,
    add(text, style = {}) {
      started = true;
      const last = runs.at(-1);
      if (text === '') return;
      if (last && 'style' in last && styleKey(last.style) === styleKey(style)) last.text += text;
      else runs.push({ text, style: { ...style } });
    },
    put(node) {
      started = true;
      runs.push(node);
    },
    style(id) {
      styleId = id;
    },
    item(within) {
      depth = within;
    },
    end(force = false) {
      if (runs.length > 0 || (force && started)) {
        const properties = [
          ...(styleId === undefined ? [] : [wordElement('pStyle', [], { val: styleId })]),
          ...(depth === undefined
            ? []
            : [wordElement('ind', [], { left: String((depth + 1) * STEP), hanging: String(STEP) })]),
        ];
        blocks.push(
          wordElement('p', [
            ...(properties.length > 0 ? [wordElement('pPr', properties)] : []),
            ...runs.map(each => ('style' in each ? run(each.text, each.style) : each)),
          ]),
        );
      }
      runs = [];
      styleId = undefined;
      depth = undefined;
      started = false;
    },
  };
}

/** The text of each outermost paragraph below an element of any vocabulary, its tabs included. */
export function collectParagraphTexts(root: XmlNode): string[] {
  const texts: string[] = [];
  const textIn = (node: XmlNode): string => {
    if (node.name === 'tab') return '\t';
    if (node.name === 't') return node.children.map(each => each.text).join('');
    return node.children.map(textIn).join('');
  };
  const visit = (node: XmlNode) => {
    if (node.name === 'p') texts.push(textIn(node));
    else node.children.forEach(visit);
  };
  visit(root);
  return texts;
}
