// A table style with changes that the document doesn't have yet: what a form about it shows.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import { findTableStyle, newTableStyle, usualOptions } from '#docx/edit/tables/styles/apply-table-style.ts';
import {
  type TablePartChange,
  type TableStylePart,
  tableStyleChain,
  writeTablePart,
} from '#docx/edit/tables/styles/change-table-style.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { hexColor, isOn } from '#docx/read/markup.ts';
import { shadingColor } from '#docx/read/runs/shading.ts';
import type { TableOptions } from '#docx/read/tables/table-look.ts';
import { tableStylePicture } from './style-gallery.ts';

export interface PartLook {
  readonly bold: boolean;
  readonly italic: boolean;
  /** As `#rrggbb`. */
  readonly color: string;
  readonly fill: string | undefined;
}

export class TableStyleDraft {
  readonly #styles: readonly LosslessNode[];
  readonly #style: LosslessNode;
  readonly #prefix: string;

  /** `called` is the id of a style of the document, or of one of the usual ones. */
  constructor(model: WordDocumentModel, called: string) {
    const part = model.package.related(model.part, 'styles');
    const root = part && model.package.has(part) ? first(storedTree(model.package, part)) : undefined;
    const stored = root ? elements(root, 'style') : [];
    const own = findTableStyle(stored, called);
    this.#prefix = root ? prefixOfRoot(root) : 'w';
    this.#style = own ?? newTableStyle(stylesOf(model), called, this.#prefix);
    this.#styles = own ? stored : [...stored, this.#style];
  }

  get name(): string {
    return attribute(first(this.#style, 'name'), 'val') ?? this.#id;
  }

  get #id(): string {
    return attribute(this.#style, 'styleId')!;
  }

  /** How letters and cells of a part look: as the part says, or else as the whole table does. */
  look(part: TableStylePart): PartLook {
    const chain = readable(tableStyleChain(this.#styles, this.#id));
    const parts = chain.flatMap(style =>
      children(style, 'tblStylePr').filter(each => attr(each, 'type') === part),
    );
    const said = (holder: string, name: string) =>
      [...chain, ...parts].map(each => child(child(each, holder), name)).findLast(each => each !== undefined);
    return {
      bold: isOn(said('rPr', 'b')),
      italic: isOn(said('rPr', 'i')),
      color: hexColor(attr(said('rPr', 'color'), 'val'), '#000000'),
      fill: shadingColor(said('tcPr', 'shd')),
    };
  }

  /** A small table with these changes, and with the part that is asked for. */
  picture(changes: readonly (readonly [TableStylePart, TablePartChange])[], shown: TableStylePart): string {
    const style = cloneTree(this.#style);
    const styles = this.#styles.map(each => (each === this.#style ? style : each));
    for (const [part, change] of changes) writeTablePart(styles, this.#id, part, change, this.#prefix);
    return tableStylePicture(readable(tableStyleChain(styles, this.#id)), {
      ...usualOptions,
      ...optionsFor[shown],
    });
  }
}

/** What a table has to show for the part to be seen. */
const optionsFor: Readonly<Partial<Record<TableStylePart, Partial<TableOptions>>>> = {
  lastRow: { lastRow: true },
  lastCol: { lastColumn: true },
  band1Vert: { noVBand: false },
  band2Vert: { noVBand: false },
  neCell: { lastColumn: true },
  swCell: { lastRow: true },
  seCell: { lastRow: true, lastColumn: true },
};

/** The most basic style first, as tables are read. */
const readable = (chain: readonly LosslessNode[]): readonly XmlNode[] =>
  chain.map(style => parseXmlText(serialize(style))).toReversed();
