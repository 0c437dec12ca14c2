// What a document's pages mean: the order of its headings, paragraphs, lists, tables and figures, for people who
// have a PDF read aloud. Editors make it; the painter finds its parts on the pages.

export interface PdfStructureNode {
  /** A standard structure type of PDF, such as `H1` or `TD`. */
  readonly type: string;
  /** What the painted primitives of this node carry as their source. */
  readonly address?: string;
  readonly colSpan?: number;
  readonly rowSpan?: number;
  readonly children?: readonly PdfStructureNode[];
}

export interface PdfFigure {
  readonly alt?: string;
  readonly decorative?: boolean;
}

export interface PdfStructure {
  readonly children: readonly PdfStructureNode[];
  /** Each page is a table of the cells whose texts show on it; `children` are what else there is. */
  readonly cells?: boolean;
  /** By the drawing's object id. */
  readonly figures?: Readonly<Record<string, PdfFigure>>;
}

const types = new Set(
  'Part Sect Div P H1 H2 H3 H4 H5 H6 L LI Lbl LBody Table TR TH TD Figure Note Caption'.split(' '),
);
const mostNodes = 500_000;
const deepest = 64;
const mostFigures = 100_000;
const longestAddress = 4096;
const longestAlt = 16_384;

/** Whether a page sent a structure that a PDF can hold. */
export function isPdfStructure(value: unknown): value is PdfStructure {
  if (!isRecord(value)) return false;
  let nodes = 0;
  const isList = (list: unknown, level: number): boolean =>
    Array.isArray(list) && level <= deepest && list.every(node => isNode(node, level));
  const isNode = (node: unknown, level: number): boolean =>
    ++nodes <= mostNodes &&
    isRecord(node) &&
    types.has(node.type as string) &&
    isText(node.address, longestAddress) &&
    isSpan(node.colSpan, 1000) &&
    isSpan(node.rowSpan, 100_000) &&
    (node.children === undefined || isList(node.children, level + 1));
  const areCells = value.cells === undefined || typeof value.cells === 'boolean';
  return areCells && isList(value.children, 0) && areFigures(value.figures);
}

function areFigures(figures: unknown): boolean {
  if (figures === undefined) return true;
  if (!isRecord(figures)) return false;
  const entries = Object.entries(figures);
  return (
    entries.length <= mostFigures &&
    entries.every(
      ([id, figure]) =>
        id.length <= longestAddress &&
        isRecord(figure) &&
        isText(figure.alt, longestAlt) &&
        (figure.decorative === undefined || typeof figure.decorative === 'boolean'),
    )
  );
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const isText = (value: unknown, longest: number) =>
  value === undefined || (typeof value === 'string' && value.length <= longest);
const isSpan = (value: unknown, most: number) =>
  value === undefined || (Number.isInteger(value) && Number(value) >= 1 && Number(value) <= most);
