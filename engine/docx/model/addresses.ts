// The one rule by which blocks, rows, cells and runs are named. The reader names what it reads by it, the
// editor names what it shows, and table edits name rows and cells, so all three find each other's elements.
//
// body/12                          the body's block with key 12 (keys are kept for the block's life)
// body/12/sdtContent/3             a block of a content control in the body, by its key
// body/4/row/0/cell/1/2            a cell's third child, counted as below
// body/4/sdt/0/row/2               a row inside the table's first content control
// body/12/r/5                      the paragraph's sixth run
// body/12/r/5/txbx/0/2             a child of the text box that the run holds
// hdr/3, footnote/2/0, comment/7/0 children of a header part's root, of a note and of a comment
//
// Where a container has no keys, its children are numbered from 0: elements and stretches of text count,
// comments and processing instructions don't.
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { XmlNode } from '#core/xml/node.ts';

/** How to look into a tree; the reader's parsed trees and the editor's lossless ones each have one. */
export interface TreeShape<N> {
  /** The element's name without its prefix. */
  readonly nameOf: (element: N) => string;
  /** Calls `visit` for the element children in order, with their numbers by the rule above. */
  readonly each: (element: N, visit: (child: N, index: number) => void) => void;
}

export interface NumberedChild<N> {
  readonly element: N;
  readonly index: number;
}

/** The reader's trees. */
export const parsedTree: TreeShape<XmlNode> = {
  nameOf: element => element.name,
  each(element, visit) {
    const { children } = element;
    for (let index = 0; index < children.length; index++) {
      const child = children[index]!;
      if (child.name !== '#text') visit(child, index);
    }
  },
};

/** The editor's trees. Text that a comment or an instruction interrupts is one stretch, as the reader has it. */
export const losslessTree: TreeShape<LosslessNode> = {
  nameOf: localName,
  each(element, visit) {
    let index = 0;
    let inText = false;
    for (const each of element.children) {
      if (typeof each !== 'string') {
        if (inText) index++;
        inText = false;
        visit(each, index++);
      } else if (!/^<[?!]/.test(each)) inText ||= each !== '';
      else if (each.startsWith('<![CDATA[')) inText ||= each.length > '<![CDATA[]]>'.length;
    }
  },
};

/** The element children with their numbers, in order. */
export function numberedChildren<N>(shape: TreeShape<N>, element: N): NumberedChild<N>[] {
  const found: NumberedChild<N>[] = [];
  shape.each(element, (child, index) => found.push({ element: child, index }));
  return found;
}

/** The address of the main story; its blocks are `body/<key>`. */
export const BODY = 'body';

/** Block containers that only wrap blocks; each adds its own name to the address of what it holds. */
export const BLOCK_WRAPPERS: ReadonlySet<string> = new Set(['customXml', 'ins', 'del', 'moveFrom', 'moveTo']);

/** The address of a child: a block key, or the child's number. */
export const childAddress = (container: string, key: number): string => `${container}/${key}`;

/** The container address of a content control's blocks. */
export const controlContent = (control: string): string => `${control}/sdtContent`;

/** The address of the story in a header or footer part, whose root is named `hdr` or `ftr`. */
export const partStory = (rootName: string): string => rootName;
export const noteStory = (kind: 'footnote' | 'endnote', id: string): string => `${kind}/${id}`;
export const commentStory = (id: string): string => `comment/${id}`;

/** A paragraph's n-th run, counted in reading order through links, controls and tracked changes. */
export const runAddress = (paragraph: string, run: number): string => `${paragraph}/r/${run}`;
/** The n-th equation of a paragraph. */
export const mathAddress = (paragraph: string, equation: number): string => `${paragraph}/math/${equation}`;
/** The story of the n-th text box in a run. */
export const textBoxStory = (run: string, box: number): string => `${run}/txbx/${box}`;
export const noteReferenceAddress = (run: string, kind: 'footnote' | 'endnote', id: string): string =>
  `${run}/note-reference/${kind}/${id}`;
export const optionalHyphenAddress = (run: string): string => `${run}/discretionaryHyphen`;

/** The address of the paragraph that a run, equation or mark stands in; a paragraph's own stays as it is. */
export function paragraphOf(address: string): string {
  const at = Math.max(address.lastIndexOf('/r/'), address.lastIndexOf('/math/'));
  const isStory = at >= 0 && address.indexOf('/txbx/', at) >= 0;
  return at < 0 || isStory ? address : address.slice(0, at);
}

/** The note that a reference mark's run refers to. */
export function noteReferenceOf(
  address: string,
): { readonly kind: 'footnote' | 'endnote'; readonly id: string } | undefined {
  const found = /\/note-reference\/(footnote|endnote)\/([^/]*)$/.exec(address);
  return found ? { kind: found[1] as 'footnote' | 'endnote', id: found[2]! } : undefined;
}

/** A table's row or a row's cell, found directly or in content controls. */
export interface GridEntry<N> {
  readonly element: N;
  /** The element whose children hold it: the table or row, or a control's content. */
  readonly parent: N;
  /** Below the table's or row's address, such as `row/2` or `sdt/0/cell/1`. */
  readonly path: string;
}

/** The rows of a table in document order, those in content controls included. */
export function rowEntries<N>(shape: TreeShape<N>, table: N): GridEntry<N>[] {
  return gridEntries(shape, table, 'tr', 'row');
}

/** The cells of a row in document order, those in content controls included. */
export function cellEntries<N>(shape: TreeShape<N>, row: N): GridEntry<N>[] {
  return gridEntries(shape, row, 'tc', 'cell');
}

function gridEntries<N>(shape: TreeShape<N>, owner: N, name: 'tr' | 'tc', step: string): GridEntry<N>[] {
  const entries: GridEntry<N>[] = [];
  const visit = (parent: N, prefix: string) => {
    let members = 0;
    let controls = 0;
    shape.each(parent, element => {
      const found = shape.nameOf(element);
      if (found === name) entries.push({ element, parent, path: prefix + gridStep(step, members++) });
      if (found !== 'sdt') return;
      const content = contentOf(shape, element);
      if (content !== undefined) visit(content, `${prefix}sdt/${controls}/`);
      controls++;
    });
  };
  visit(owner, '');
  return entries;
}

const steps = new Map<string, string[]>();

/** The steps of long tables are made once; they are asked for at every key press. */
function gridStep(step: string, at: number): string {
  let known = steps.get(step);
  if (known === undefined) steps.set(step, (known = []));
  while (known.length <= at) known.push(`${step}/${known.length}`);
  return known[at]!;
}

/** The content of a content control; nothing for other elements. */
export function contentOf<N>(shape: TreeShape<N>, control: N): N | undefined {
  if (shape.nameOf(control) !== 'sdt') return undefined;
  let content: N | undefined;
  shape.each(control, child => {
    if (shape.nameOf(child) === 'sdtContent') content ??= child;
  });
  return content;
}
