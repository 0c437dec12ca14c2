// Lists on their way into HTML.

/** Items that follow each other share a list, and deeper ones stand in lists of their own. */
export class HtmlLists {
  readonly #open: ('ol' | 'ul')[] = [];

  /** `depth` counts from 1; `attributes` are those of the list, should the item begin one. */
  item(tag: 'ol' | 'ul', depth: number, attributes: string, inner: string): string {
    const open = this.#open;
    // Items with bullets and such with numbers never share a list.
    let html = this.#closedTo(open[depth - 1] === tag ? depth : depth - 1);
    while (open.length < depth) {
      open.push(tag);
      html += open.length === depth ? `<${tag}${attributes}>` : `<${tag}>`;
    }
    return `${html}<li>${inner}</li>`;
  }

  /** Before anything that is no item, and at the end. */
  end(): string {
    return this.#closedTo(0);
  }

  #closedTo(depth: number): string {
    const closed = this.#open.splice(depth).toReversed();
    return closed.map(tag => `</${tag}>`).join('');
  }
}
