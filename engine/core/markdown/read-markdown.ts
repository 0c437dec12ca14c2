// Reads Markdown by the rules that its writers know, with formulas, notes and the tags that models use.
import { Marked, type Token, type TokenizerAndRendererExtension, type Tokens } from 'marked';
import { evenLists } from './even-lists.ts';
import type { MarkdownBlock, MarkdownEntry, MarkdownTable } from './markdown.ts';
import { runsOf } from './read-runs.ts';

export interface PlacedBlock {
  readonly block: MarkdownBlock;
  /** The number of its first line. */
  readonly line: number;
}

export const readMarkdown = (text: string): readonly MarkdownBlock[] =>
  placedBlocks(text).map(({ block }) => block);

/** The blocks of a text, with their lines: who reads a growing text goes on from one of these. */
export function placedBlocks(text: string): readonly PlacedBlock[] {
  let read = '\n';
  let line = 0;
  return reader.lexer(evenLists(text.replace(/\r\n?/g, '\n'))).flatMap(token => {
    // The line of a text may end with the blank ones behind it.
    const first = line + (read.endsWith('\n') ? 0 : 1);
    line += token.raw.split('\n').length - 1;
    read = token.raw;
    return blocksOf(token).map(block => ({ block, line: first }));
  });
}

/**
 * A formula has no blank at its edges and no letter beside them: "from $5 to $10" is money. The address of a link may have
 * blanks: models name files so.
 */
const inline = {
  formula:
    /(?<![\p{L}\p{N}$\\])(\$\$?)(?![\s$])((?:\\.|[^\\$\n])*)(?<!\s)\1(?![\p{L}\p{N}$])|(?<!\\)\\\((.+?)\\\)/u,
  note: /\[\^([^\]\s]+)\](?!:)/,
  fileLink:
    /!?\[([^\]\n]*)\]\(((?:[^\s()"<>]|\([^()\n"<>]*\))+(?: +(?:[^\s()"<>]|\([^()\n"<>]*\))+)+)(?:\s+"[^"\n]*")?\)/,
  // The rules want a blank behind such a mark, and many languages and hasty writers have none.
  lead: /\*\*(?=\S)([^*\n]+\p{P})\*\*(?=[\p{L}\p{N}])/u,
};

const found = (pattern: RegExp, text: string) => {
  const match = pattern.exec(text);
  return match?.index === 0 ? match : undefined;
};

const inlineExtension = (
  name: keyof typeof inline,
  tokenOf: (match: RegExpExecArray) => Partial<Tokens.Generic>,
): TokenizerAndRendererExtension => ({
  name,
  level: 'inline',
  start: text => inline[name].exec(text)?.index,
  tokenizer(text) {
    const match = found(inline[name], text);
    return match && { type: name, raw: match[0], ...tokenOf(match) };
  },
});

const formulaAlone = /^ {0,3}(?:\$\$((?:(?!\$\$)[\s\S])+)\$\$|\\\[((?:(?!\\\])[\s\S])+)\\\]) *(?:\n|$)/;
const noteText = /^\[\^([^\]\s]+)\]:[ \t]*([^\n]*(?:\n(?: {2,}|\t)[^\n]+)*)(?:\n|$)/;

const reader = new Marked({
  extensions: [
    inlineExtension('formula', ([, , between, inBrackets]) => ({ text: (between ?? inBrackets)!.trim() })),
    inlineExtension('note', ([, text]) => ({ text })),
    {
      ...inlineExtension('fileLink', () => ({})),
      tokenizer(text) {
        const match = found(inline.fileLink, text);
        if (!match) return undefined;
        const [raw, label, href] = match;
        return { type: 'link', raw, href, tokens: this.lexer.inlineTokens(label || href!) };
      },
    },
    {
      ...inlineExtension('lead', () => ({})),
      tokenizer(text) {
        const [raw, words] = found(inline.lead, text) ?? [];
        return raw === undefined
          ? undefined
          : { type: 'strong', raw, tokens: this.lexer.inlineTokens(words!) };
      },
    },
    {
      name: 'formulaAlone',
      level: 'block',
      start: text => /^ {0,3}(?:\$\$|\\\[)/m.exec(text)?.index,
      tokenizer(text) {
        const [raw, between, inBrackets] = formulaAlone.exec(text) ?? [];
        return raw === undefined
          ? undefined
          : { type: 'formulaAlone', raw, text: (between ?? inBrackets)!.trim() };
      },
    },
    {
      name: 'noteText',
      level: 'block',
      start: text => /^\[\^[^\]\s]+\]:/m.exec(text)?.index,
      tokenizer(text) {
        const [raw, name, said] = noteText.exec(text) ?? [];
        if (raw === undefined) return undefined;
        return {
          type: 'noteText',
          raw,
          name,
          tokens: this.lexer.inline(said!.replace(/\n\s+/g, ' ').trim()),
        };
      },
    },
  ],
  tokenizer: {
    // One wave means "about": "~5 to 10~".
    del(text) {
      return text.startsWith('~~') ? false : undefined;
    },
  },
});

function blocksOf(token: Token): readonly MarkdownBlock[] {
  switch (token.type) {
    case 'space':
      return [{ kind: 'blank' }];
    case 'heading':
      return [{ kind: 'heading', level: token.depth, runs: runsOf(token.tokens) }];
    case 'code':
      return [{ kind: 'code', text: token.text }];
    case 'formulaAlone':
      return [{ kind: 'formula', latex: token.text }];
    case 'blockquote':
      return [{ kind: 'quote', blocks: (token.tokens ?? []).flatMap(blocksOf) }];
    case 'list':
      return [
        {
          kind: 'list',
          ...(token.ordered && { start: Number(token.start) }),
          entries: (token as Tokens.List).items.map(entryOf),
        },
      ];
    case 'table':
      return [tableOf(token as Tokens.Table)];
    case 'noteText':
      return [{ kind: 'note', name: token.name, runs: runsOf(token.tokens) }];
    case 'hr':
      return [{ kind: 'line' }];
    case 'def':
      return [];
    case 'html':
      // Markup is text here, but for the tags that change its look.
      return [
        { kind: 'paragraph', runs: runsOf(reader.Lexer.lexInline(token.raw.trimEnd(), reader.defaults)) },
      ];
    default:
      return [{ kind: 'paragraph', runs: runsOf([token]) }];
  }
}

const entryOf = ({ task, checked, tokens }: Tokens.ListItem): MarkdownEntry => ({
  ...(task && { isDone: checked === true }),
  blocks: tokens.filter(({ type }) => type !== 'checkbox').flatMap(blocksOf),
});

function tableOf({ align, header, rows }: Tokens.Table): MarkdownTable {
  return {
    kind: 'table',
    sides: align.map(side => side ?? undefined),
    rows: [header, ...rows].map(row => row.map(({ tokens }) => runsOf(tokens))),
  };
}
