// Puts what was read from a web page at the selection, with its looks, lists, links and pictures.

import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, prefixed } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import type { PastedBlocks } from '#docx/edit/blocks/pasted-blocks.ts';
import { setAs } from '#docx/edit/clipboard/looks/set-as.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { putBlocks } from '#docx/edit/clipboard/paste-document.ts';
import { newEquation } from '#docx/edit/equations/insert-equation.ts';
import { alignment } from '#docx/edit/format/paragraph-changes.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import { putInList } from '#docx/edit/lists/list-levels.ts';
import type { ListLook } from '#docx/edit/lists/list-looks.ts';
import { newList } from '#docx/edit/lists/new-list.ts';
import { newNote } from '#docx/edit/notes/insert-note.ts';
import { pictureRun } from '#docx/edit/objects/pictures/new-picture.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { linkRuns } from '#docx/edit/references/links/hyperlinks.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { textWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { ListLevel } from '#docx/model/new-content.ts';
import type { WebBlock, WebParagraph, WebRun, WebSide, WebTable } from '#docx/model/web-content.ts';
import { type GridCell, tableGrid } from '#docx/model/web-grid.ts';
import { adoptedMath } from '#math/edit/carried-math.ts';
import { wordLetters } from '#math/model/letters.ts';
import { filled, letterChanges, settingChanges, sharedLook } from './web-looks.ts';
import { type PastedStyle, WebStyles } from './web-styles.ts';

/** Where nothing stands behind the caret, the last paragraph is set as the page had it too. */
export const pasteWeb =
  (content: readonly WebBlock[]): WordCommand =>
  edit => {
    // The blocks are built before anything is inserted, so widths are measured at the place where
    // the selection still begins.
    const blocks = webBlocks(content)(edit);
    const last = blocks.at(-1);
    if (!last || !hasLocalName(last, 'p')) return putBlocks(edit, blocks);
    // Taken before the insertion, so it counts only the text that the last block brings along.
    const { length } = paragraphText(last);
    const left = putBlocks(edit, blocks);
    if (!left) return left;
    const { paragraph, offset } = left.anchor;
    // True if the caret ends its paragraph and the pasted text is all there is in it. Pasting
    // "abc" into an empty paragraph gives 3 and 3; after "xy" the offset is 5 against a length of
    // 3, and the paragraph keeps its own looks. If the paragraph is the pasted node itself, it has
    // its properties already.
    const isOwn = offset === paragraphText(paragraph).length && offset === length && paragraph !== last;
    const look = first(last, 'pPr');
    // One paragraph by itself is text for the one that is there.
    if (isOwn && blocks.length > 1) setAs(edit, paragraph, last);
    else if (isOwn && look)
      for (const each of elements(look)) {
        const properties = opened(ensure(paragraph, `${edit.prefix}:pPr`));
        setProperty(properties, each.name, null);
        // The children of pPr have a fixed order in the format, so a copy can't just be appended.
        // It is a clone because the pasted node keeps its own.
        insertInOrder(properties, cloneTree(each));
      }
    return left;
  };

/** A list of the document with which one of the content goes on. */
export interface JoinedList {
  /** The content's own number for it. */
  readonly list: number;
  readonly numId: string;
  /**
   * Added to each entry's own level: an entry at level 1 joined at level 2 is written at level 3.
   */
  readonly level: number;
}

/** Tables and pictures get as much room as the text has at the paragraph `at`, or at the caret. */
export const webBlocks =
  (content: readonly WebBlock[], at?: number, joined?: JoinedList): PastedBlocks =>
  edit =>
    new WebWriter(edit, at ?? edit.range.start.paragraph, joined).blocks(content);

/**
 * Turns blocks into nodes, one instance for each paste. Cells come back through `blocks` on the
 * same instance, so a list that goes on inside a table, or after it, keeps its number in the
 * document.
 */
class WebWriter {
  readonly #edit: WordEdit;
  /** The document's list for each of the page. */
  readonly #lists = new Map<number, string>();
  readonly #styles: WebStyles;

  /**
   * In points; pictures and tables are held to it.
   */
  readonly #width: number;

  readonly #joined: JoinedList | undefined;

  constructor(edit: WordEdit, at: number, joined?: JoinedList) {
    this.#edit = edit;
    this.#joined = joined;
    // Entered beforehand, so entries of this list find a number in #paragraph and no new list is
    // made for them.
    if (joined) this.#lists.set(joined.list, joined.numId);
    this.#styles = new WebStyles(edit);
    this.#width = textWidthAt(edit.document, at);
  }

  blocks(content: readonly WebBlock[]): LosslessNode[] {
    return content.map(block => (block.kind === 'table' ? this.#table(block) : this.#paragraph(block)));
  }

  #name(local: string): string {
    return `${this.#edit.prefix}:${local}`;
  }

  #paragraph({ runs, heading, style, align, item, setting }: WebParagraph): LosslessNode {
    const { prefix } = this.#edit;
    const properties = opened(create(this.#name('pPr')));
    // A heading that is also an entry takes the heading style. Either of these counts only if the
    // page brought no style of its own.
    const usual = heading ? `Heading${heading}` : item && 'ListParagraph';
    const named = style && this.#styles.pasted(style);
    const styleId = named ? named.id : usual && ensureStyle(this.#edit, usual);
    if (styleId) setProperty(properties, this.#name('pStyle'), { [this.#name('val')]: styleId });
    if (item) {
      const { isOrdered, start } = item;
      // The list is made at its first entry, and only that entry's kind, levels and start count.
      // Later entries with the same number find it in the map.
      const numId =
        this.#lists.get(item.list) ??
        newList(this.#edit, isOrdered ? 'number' : 'bullet', item.levels && lookOf(item.levels), start);
      this.#lists.set(item.list, numId);
      const level = item.level + (this.#joined?.list === item.list ? this.#joined.level : 0);
      // Word has nine list levels, 0 to 8, so whatever lies deeper stays at the last one.
      putInList(this.#edit, properties, numId, Math.min(level, 8));
    }
    // Only a difference from the style is written. If the style centres and the paragraph says
    // nothing, 'left' has to be set outright, or the style would centre it; if neither says
    // anything, nothing is written.
    if (align !== named?.align) alignment(align ?? 'left')(properties, prefix);
    for (const change of settingChanges(setting, item !== undefined, named?.setting))
      change(properties, prefix);
    // An entry's number looks as the paragraph's own mark does.
    const look = item && letterChanges(sharedLook(runs));
    if (look?.length) this.#change(ensure(properties, this.#name('rPr')), look);
    const content = runs.flatMap(run => {
      // An equation is tried first, then a footnote, and what is neither becomes a plain run.
      const made = this.#equation(run, runs.length === 1);
      return made ? [made] : run.footnote ? this.#footnote(run.footnote) : [this.#run(run, { style: named })];
    });
    // pPr has to be the first child of a paragraph, and it is left out when nothing was set.
    return create(this.#name('p'), {}, properties.children.length > 0 ? [properties, ...content] : content);
  }

  #change(look: LosslessNode, changes: readonly RunChange[]): void {
    const usesFont = (family: string) => listFont(this.#edit, family);
    const { prefix } = this.#edit;
    for (const change of changes) change(opened(look), { prefix, inherits: () => false, usesFont });
  }

  /** One that doesn't stand alone is part of its line. */
  #equation({ text, equation, formula, look }: WebRun, isAlone: boolean): LosslessNode | undefined {
    // Word counts letter sizes in half points, so 10.5 points become 21. The size is written
    // twice, as sz and as szCs for complex scripts.
    const size = look?.size && { [this.#name('val')]: Math.round(look.size * 2) };
    const looks = size ? ['sz', 'szCs'].map(name => create(this.#name(name), size)) : [];
    const letters = wordLetters(this.#edit.prefix, looks);
    // LaTeX source goes before a ready equation. With neither, the result is undefined and the
    // caller goes on to treat the run as text.
    const node = formula
      ? newEquation(this.#edit, text, letters, 'latex', formula === 'alone')
      : equation === undefined
        ? undefined
        : adoptedMath(equation, { letters });
    if (!node) return undefined;
    // Listed only once there is an equation, so ordinary text doesn't bring the font into the
    // document.
    listFont(this.#edit, 'Cambria Math');
    // An equation set on a line of its own is wrapped around an oMath. Among other runs only that
    // inner part is taken, as the wrapper would set it apart from its line.
    return isAlone || hasLocalName(node, 'oMath') ? node : first(node, 'oMath');
  }

  /** Only the text itself has notes: elsewhere, what it would say stands in brackets. */
  #footnote(says: readonly WebRun[]): readonly LosslessNode[] {
    const edit = this.#edit;
    // `part` is handed on so that pictures and links in a note are made for the part the note is
    // stored in, not for the open story.
    const runs = (part?: string) => says.map(run => this.#equation(run, false) ?? this.#run(run, { part }));
    // In any story but the body, a note saying "see c" becomes the text " (see c)" where its mark
    // would have been.
    if (edit.document.story.address !== BODY) {
      const [open, close] = [' (', ')'].map(text => this.#run({ text }));
      return [open!, ...runs(), close!];
    }
    const blank = create('w:r', {}, textNodes('w', ' '));
    const source = first(edit.document.tree)!;
    // The runs are built with the open document's prefix, while the note is written with w, so
    // each is converted. The blank keeps the text apart from the note's mark.
    return [
      newNote(edit, 'footnote', part => [blank, ...runs(part).map(run => withOwnPrefix(run, source, 'w'))]),
    ];
  }

  /** `part` is where it comes to stand, if that isn't the open story's. */
  #run(
    { text, look = {}, link, picture, field }: WebRun,
    { part, style }: { readonly part?: string | undefined; readonly style?: PastedStyle | undefined } = {},
  ): LosslessNode {
    const { prefix } = this.#edit;
    // A picture goes before the run's text. Text that is exactly one form feed becomes a page
    // break.
    const run = picture
      ? pictureRun(this.#edit, picture, { most: this.#width, part })
      : create(
          this.#name('r'),
          {},
          text === '\f'
            ? [create(this.#name('br'), { [this.#name('type')]: 'page' })]
            : textNodes(prefix, text),
        );
    // Only what differs from the paragraph's pasted style is set on the run. Pictures have no
    // letters, so they take none of it.
    const changes = letterChanges(look, style?.look);
    if (changes.length > 0 && !picture) this.#change(ensure(run, this.#name('rPr')), changes);
    // A field goes before a link: a run with both becomes just the field, with the run as the
    // result it shows.
    if (field) return create(this.#name('fldSimple'), { [this.#name('instr')]: ` ${field} ` }, [run]);
    return link ? linkRuns(this.#edit, link, [run], '', part) : run;
  }

  /** Columns of known widths have no room for more than the cells of a sheet have beside their text. */
  #narrowMargins(): LosslessNode {
    // 30 twentieths of a point, so 1.5 points on either side.
    const margin = { [this.#name('w')]: 30, [this.#name('type')]: 'dxa' };
    const sides = ['left', 'right'].map(side => create(this.#name(side), margin));
    return create(this.#name('tblCellMar'), {}, sides);
  }

  /** Cells over several rows are merged ones; a row that is too short ends with empty cells. */
  #table({ rows, widths, hasOwnLines = false }: WebTable): LosslessNode {
    const { prefix } = this.#edit;
    const name = (local: string) => this.#name(local);
    const { grid, columns } = tableGrid(rows);
    // Widths count only if there is one for every column of the grid; otherwise the columns share
    // the room equally.
    const known = widths?.length === columns ? widths.map(width => width + linePoints) : undefined;
    const reach = columnReach(known, columns, this.#width);
    // Where even its words need more room than there is, they break rather than leave the paper.
    const fills = known !== undefined && sumOf(known) > this.#width;
    // 5000 fiftieths of a percent are the full width of the text. With auto, Word settles the
    // width from the columns and their content.
    const width = fills ? { w: 5000, type: 'pct' } : { w: 0, type: 'auto' };
    // Points to twentieths of a point. With reach 0, 100, 250, two columns from 0 give 5000. Cells
    // and grid columns both come from here, so a cell over several columns matches the columns
    // below it but for rounding.
    const dxa = (from: number, count: number) => Math.round((reach[from + count]! - reach[from]!) * 20);
    // Border sizes are in eighths of a point, so 4 is half a point.
    const line = { [name('val')]: 'single', [name('sz')]: 4, [name('space')]: 0, [name('color')]: 'auto' };
    // Also the order in which the format wants the borders within their parent.
    const sides = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'];
    const cellOf = ({ cell, merge }: GridCell, column: number) => {
      const { align, background, lines = {} } = cell;
      const borders = sides.flatMap(side => {
        const own = lines[side as WebSide];
        return own
          ? [create(name(side), prefixed({ val: own.style, sz: own.sz, space: 0, color: own.color }, prefix))]
          : [];
      });
      // These have to stay in this order, which the format prescribes for tcPr. A vMerge without a
      // value goes on with the merged cell above.
      const says = [
        create(name('tcW'), { [name('w')]: dxa(column, cell.columns), [name('type')]: 'dxa' }),
        ...(cell.columns > 1 ? [create(name('gridSpan'), { [name('val')]: cell.columns })] : []),
        ...(merge ? [create(name('vMerge'), merge === 'begins' ? { [name('val')]: 'restart' } : {})] : []),
        ...(borders.length > 0 ? [create(name('tcBorders'), {}, borders)] : []),
        ...(background ? [create(name('shd'), prefixed(filled(background), prefix))] : []),
        ...(align ? [create(name('vAlign'), { [name('val')]: align })] : []),
      ];
      // The content of a merged cell stands in its first row; the cells below only hold the place.
      const content = merge === 'goesOn' ? [] : this.blocks(cell.blocks);
      const last = content.at(-1);
      // Word needs a paragraph at the end of every cell, so one is added to an empty cell and
      // after a table within a cell.
      if (!last || !hasLocalName(last, 'p')) content.push(create(name('p')));
      for (const paragraph of content.filter(each => hasLocalName(each, 'p'))) {
        const properties = ensure(paragraph, name('pPr'));
        // Without this the document's usual space after paragraphs would stretch the rows. Spacing
        // that came from the page is left alone.
        if (!first(properties, 'spacing')) setProperty(properties, name('spacing'), { [name('after')]: 0 });
      }
      return create(name('tc'), {}, [create(name('tcPr'), {}, says), ...content]);
    };
    return create(name('tbl'), {}, [
      create(name('tblPr'), {}, [
        create(name('tblW'), prefixed(width, prefix)),
        ...(hasOwnLines
          ? []
          : [
              create(
                name('tblBorders'),
                {},
                sides.map(side => create(name(side), line)),
              ),
            ]),
        ...(widths ? [this.#narrowMargins()] : []),
      ]),
      create(
        name('tblGrid'),
        {},
        Array.from({ length: columns }, (_, at) => create(name('gridCol'), { [name('w')]: dxa(at, 1) })),
      ),
      ...grid.map(row => {
        // Counts grid columns, not cells: after a cell over two columns the next one begins at 2.
        let column = 0;
        const cells = row.map(each => {
          const made = cellOf(each, column);
          column += each.cell.columns;
          return made;
        });
        return create(name('tr'), {}, cells);
      }),
    ]);
  }
}

/** In the columns of a sheet, text may reach up to their lines. */
const linePoints = 2.25;

const sumOf = (widths: readonly number[]) => widths.reduce((sum, width) => sum + width, 0);

/** Where each column begins, and where the last one ends. Known widths shrink to the room that there is. */
function columnReach(known: readonly number[] | undefined, columns: number, room: number): readonly number[] {
  const widths = known ?? Array.from({ length: columns }, () => room / columns);
  // Widths are never stretched, only shrunk. With 300 and 600 in a room of 450 the scale is 0.5
  // and the reach 0, 150, 450. Without columns the division gives Infinity, the scale stays 1 and
  // the reach is just 0.
  const scale = Math.min(1, room / sumOf(widths));
  const reach = [0];
  for (const width of widths) reach.push(reach.at(-1)! + width * scale);
  return reach;
}

/**
 * Wraps the levels in the form in which newList takes a list's look.
 */
const lookOf = (levels: readonly ListLevel[]): ListLook => ({ id: '', label: '', sample: '', levels });
