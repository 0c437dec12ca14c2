// Text that loses its paragraph where it is pasted keeps the look that it had from that paragraph's style.
import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { mainPartRoot } from '#docx/edit/parts/main-parts.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { runText } from '#docx/edit/text/run-text.ts';

/** `blocks` are copies that have the document's own styles already. */
export function keepLooks(edit: WordEdit, blocks: readonly LosslessNode[]): void {
  const { start, end } = edit.range;
  const [above, below] = [start, end].map(({ paragraph }) => edit.document.paragraph(paragraph)!.node);
  // Text before the caret keeps its paragraph, and so does what stands behind it.
  const joined = new Map([
    ...blocks.slice(-1).map(block => [block, below!] as const),
    ...(start.offset > 0 ? blocks.slice(0, 1) : []).map(block => [block, above!] as const),
  ]);
  const looks = new StyleLooks(mainPartRoot(edit, 'styles'), edit.prefix);
  for (const [block, paragraph] of joined)
    if (hasLocalName(block, 'p') && styleOf(block) !== styleOf(paragraph)) looks.write(block, styleOf(block));
}

const styleOf = (paragraph: LosslessNode) => attribute(first(first(paragraph, 'pPr'), 'pStyle'), 'val');

class StyleLooks {
  readonly #root: LosslessNode | undefined;
  readonly #prefix: string;
  readonly #styles: ReadonlyMap<string | undefined, LosslessNode>;

  constructor(root: LosslessNode | undefined, prefix: string) {
    this.#root = root;
    this.#prefix = prefix;
    this.#styles = new Map(
      root ? elements(root, 'style').map(style => [attribute(style, 'styleId'), style]) : [],
    );
  }

  /** The character style that belongs to the paragraph's says it best; a run has room for one. */
  write(paragraph: LosslessNode, id: string | undefined): void {
    const said = this.#look(id);
    if (said.length === 0) return;
    const linked = attribute(first(this.#styles.get(id), 'link'), 'val');
    const prefix = this.#prefix;
    for (const run of textRuns(paragraph)) {
      const properties = opened(ensure(run, `${prefix}:rPr`));
      const own = attribute(first(properties, 'rStyle'), 'val');
      if (own === undefined && this.#styles.has(linked)) {
        setProperty(properties, `${prefix}:rStyle`, { [`${prefix}:val`]: linked! });
        continue;
      }
      const known = new Set([...elements(properties), ...this.#look(own)].map(localName));
      for (const each of said)
        if (!known.has(localName(each)))
          insertInOrder(properties, withOwnPrefix(cloneTree(each), this.#root!, prefix));
    }
  }

  /** What a style and those that it is based on say of text; the usual style is no look to keep. */
  #look(id: string | undefined): readonly LosslessNode[] {
    const said = new Map<string, LosslessNode>();
    const seen = new Set<LosslessNode>();
    let style = this.#styles.get(id);
    while (style && !seen.has(style) && !/^(?:1|true|on)$/.test(attribute(style, 'default') ?? '')) {
      seen.add(style);
      const properties = first(style, 'rPr');
      for (const each of properties ? elements(properties) : [])
        if (!said.has(localName(each))) said.set(localName(each), each);
      style = this.#styles.get(attribute(first(style, 'basedOn'), 'val'));
    }
    return [...said.values()];
  }
}

const textRuns = (node: LosslessNode): readonly LosslessNode[] =>
  elements(node).flatMap(each => {
    if (hasLocalName(each, 'r')) return runText(each) === '' ? [] : [each];
    return hasLocalName(each, 'pPr') ? [] : textRuns(each);
  });
