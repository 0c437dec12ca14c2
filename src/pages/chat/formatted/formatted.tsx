// A reply with its formatting. Texts of models are never markup, and load nothing from elsewhere.
import { Fragment, memo, useState } from 'react';
import type { MarkdownBlock, MarkdownList, MarkdownRun } from '#core/markdown/markdown.ts';
import { GrowingBlocks } from './growing-blocks.ts';

export type OpenLink = (address: string) => void;

/** While a reply grows, only its last blocks are drawn anew. */
export function Formatted({ text, open }: { readonly text: string; readonly open: OpenLink }) {
  // One reader for as long as the component stands, since it remembers the last text. Made anew at
  // each drawing, it would have to read the whole reply every time.
  const [blocks] = useState(() => new GrowingBlocks());
  return <Blocks blocks={blocks.of(text)} open={open} />;
}

/**
 * Also draws what is inside quotes and list entries, so blocks may be nested to any depth. A
 * growing reply adds at the end, so earlier blocks keep their places and with them their keys.
 */
const Blocks = ({ blocks, open }: { readonly blocks: readonly MarkdownBlock[]; readonly open: OpenLink }) =>
  blocks.map((block, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: blocks have no name, and only the last ones change
    <DrawnBlock key={at} block={block} open={open} />
  ));

/**
 * Settled blocks come back as the same records and are passed over at once. The last ones are read
 * anew each time, so they are compared by content. `open` is not compared: an unchanged block goes
 * on with the function it was last drawn with.
 */
const DrawnBlock = memo(
  ({ block, open }: { readonly block: MarkdownBlock; readonly open: OpenLink }) => {
    switch (block.kind) {
      case 'blank':
        return null;
      case 'paragraph':
        return (
          <p>
            <Runs runs={block.runs} open={open} />
          </p>
        );
      case 'heading': {
        // The cast is for the type checker only; level 3 still gives an h3.
        const Heading = `h${block.level}` as 'h1';
        return (
          <Heading>
            <Runs runs={block.runs} open={open} />
          </Heading>
        );
      }
      case 'code':
        return <pre>{block.text}</pre>;
      case 'formula':
        // A formula is shown as its LaTeX source, not set as mathematics.
        return <pre>{block.latex}</pre>;
      case 'note':
        return (
          <p>
            [{block.name}] <Runs runs={block.runs} open={open} />
          </p>
        );
      case 'quote':
        return (
          <blockquote>
            <Blocks blocks={block.blocks} open={open} />
          </blockquote>
        );
      case 'line':
        return <hr />;
      case 'list':
        return <Entries list={block} open={open} />;
      case 'table':
        return (
          <div className="chat-table">
            <table>
              <tbody>
                {block.rows.map((row, at) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: rows stay in their order
                  <tr key={at}>
                    {row.map((cell, column) => {
                      // The first row holds the headings.
                      const Cell = at === 0 ? 'th' : 'td';
                      // A row may have more cells than the table has sides; those beyond are set
                      // to the start.
                      const style = { textAlign: block.sides[column] ?? ('start' as const) };
                      return (
                        // biome-ignore lint/suspicious/noArrayIndexKey: so do cells
                        <Cell key={column} style={style}>
                          <Runs runs={cell} open={open} />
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
function Entries({ list, open }: { readonly list: MarkdownList; readonly open: OpenLink }) {
  // A list without a start number has bullets. The cast lets `start` be passed in both cases; when
  // undefined, React leaves the attribute out.
  const List = (list.start === undefined ? 'ul' : 'ol') as 'ol';
  return (
    <List start={list.start}>
      {list.entries.map(({ isDone, blocks }, at) => {
        // A paragraph that comes first is drawn without its own p element, so it stands right
        // beside the mark. Any other first block goes through Blocks with the rest.
        const [first, ...others] = blocks;
        // Undefined means no task, and the usual mark stays. For a task the box becomes the mark
        // itself, in place of a bullet or number; the inner quotes are part of the CSS value,
        // which has to be a string there.
        const style = isDone === undefined ? undefined : { listStyleType: `"${isDone ? '☑' : '☐'}  "` };
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: entries stay in their order
          <li key={at} style={style}>
            {first?.kind === 'paragraph' && <Runs runs={first.runs} open={open} />}
            <Blocks blocks={first?.kind === 'paragraph' ? others : blocks} open={open} />
          </li>
        );
      })}
    </List>
  );
}

function Runs({ runs, open }: { readonly runs: readonly MarkdownRun[]; readonly open: OpenLink }) {
  return runs.map(({ text, bold, italic, struck, underlined, raised, code, formula, note, link }, at) => {
    // A note is shown as its name in brackets. In other runs the Unicode line separator becomes a
    // plain line break.
    const part = note ? `[${text}]` : text.replaceAll('\u2028', '\n');
    const plain = code || formula ? <code>{part}</code> : part;
    // Worked out for all runs, but used only where `raised` is set.
    const Raised = raised === 'subscript' ? 'sub' : 'sup';
    // From here on each step wraps the one before, so any mix of looks works: a run both bold and
    // struck becomes strong around del around the text.
    const placed = raised ? <Raised>{plain}</Raised> : plain;
    const lined = underlined ? <u>{placed}</u> : placed;
    const kept = struck ? <del>{lined}</del> : lined;
    const slanted = italic ? <em>{kept}</em> : kept;
    const drawn = bold ? <strong>{slanted}</strong> : slanted;
    // Links are buttons: an anchor would lead the window itself away, whereas this hands the
    // address to `open`. The title lets the reader see where it goes beforehand.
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
