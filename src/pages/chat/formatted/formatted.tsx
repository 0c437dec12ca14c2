// A reply with its formatting. Texts of models are never markup, and load nothing from elsewhere.
import { Fragment, memo, useState } from 'react';
import { type Block, type ListItem, runsOf } from './blocks.ts';
import { GrowingBlocks } from './growing-blocks.ts';

export type OpenLink = (address: string) => void;

/** While a reply grows, only its last blocks are drawn anew. */
export function Formatted({ text, open }: { readonly text: string; readonly open: OpenLink }) {
  const [blocks] = useState(() => new GrowingBlocks());
  return blocks.of(text).map((block, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: blocks have no name, and only the last ones change
    <DrawnBlock key={at} block={block} open={open} />
  ));
}

const DrawnBlock = memo(
  ({ block, open }: { readonly block: Block; readonly open: OpenLink }) => {
    const text = (inner: string) => <Runs text={inner} open={open} />;
    switch (block.kind) {
      case 'paragraph':
        return <p>{text(block.text)}</p>;
      case 'heading': {
        const Heading = `h${block.level}` as 'h1';
        return <Heading>{text(block.text)}</Heading>;
      }
      case 'code':
        return <pre>{block.text}</pre>;
      case 'quote':
        return (
          <blockquote>
            {block.blocks.map((inner, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: blocks have no name
              <DrawnBlock key={at} block={inner} open={open} />
            ))}
          </blockquote>
        );
      case 'line':
        return <hr />;
      case 'list':
        return <Items items={block.items} open={open} />;
      case 'table':
        return (
          <div className="chat-table">
            <table>
              <tbody>
                {block.rows.map((row, at) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: rows stay in their order
                  <tr key={at}>
                    {row.map((cell, column) => {
                      const Cell = at === 0 ? 'th' : 'td';
                      const style = { textAlign: block.sides[column] };
                      return (
                        // biome-ignore lint/suspicious/noArrayIndexKey: so do cells
                        <Cell key={column} style={style}>
                          {text(cell)}
                        </Cell>
                      );
                    })}
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
        );
    }
  },
  ({ block: before }, { block: after }) =>
    before === after || JSON.stringify(before) === JSON.stringify(after),
);

/** Real lists within lists: so they also reach documents and mails into which somebody copies them. */
function Items({ items, open }: { readonly items: readonly ListItem[]; readonly open: OpenLink }) {
  return listsOf(items).map((list, at) => {
    const { number } = list[0]!;
    const entries = list.map(({ mark, text, inner }, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: items stay in their order
      <li key={place} style={/[☐☑]/.test(mark) ? { listStyleType: `"${mark}  "` } : undefined}>
        <Runs text={text} open={open} />
        {inner.length > 0 && <Items items={inner} open={open} />}
      </li>
    ));
    const List = (number === undefined ? 'ul' : 'ol') as 'ol';
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: so do lists
      <List key={at} start={number}>
        {entries}
      </List>
    );
  });
}

interface Entry extends ListItem {
  readonly number: number | undefined;
  /** The items that stand further in below it. */
  readonly inner: readonly ListItem[];
}

/** The items of the first one's depth: a list ends where numbers begin or end. */
function listsOf(items: readonly ListItem[]): readonly (readonly Entry[])[] {
  const lists: Entry[][] = [];
  const places = items.flatMap(({ depth }, at) => (depth === items[0]!.depth ? [at] : []));
  for (const [at, place] of places.entries()) {
    const item = items[place]!;
    const number = /^\d/.test(item.mark) ? Number.parseInt(item.mark, 10) : undefined;
    const entry = { ...item, number, inner: items.slice(place + 1, places[at + 1]) };
    const last = lists.at(-1);
    if (last && (last[0]!.number === undefined) === (number === undefined)) last.push(entry);
    else lists.push([entry]);
  }
  return lists;
}

function Runs({ text, open }: { readonly text: string; readonly open: OpenLink }) {
  return runsOf(text).map(({ text: part, bold, italic, struck, code, link }, at) => {
    const plain = code ? <code>{part}</code> : part;
    const kept = struck ? <del>{plain}</del> : plain;
    const slanted = italic ? <em>{kept}</em> : kept;
    const drawn = bold ? <strong>{slanted}</strong> : slanted;
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: runs have no name
      <Fragment key={at}>
        {link ? (
          <button type="button" className="chat-link" title={link} onClick={() => open(link)}>
            {drawn}
          </button>
        ) : (
          drawn
        )}
      </Fragment>
    );
  });
}
