// Small pictures of the table styles, in the colors of the document's theme.
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { usualOptions } from '#docx/edit/tables/styles/apply-table-style.ts';
import { tableStyleXml } from '#docx/edit/tables/styles/style-xml.ts';
import { tableLooks } from '#docx/edit/tables/styles/table-looks.ts';
import { themeHex } from '#docx/edit/theme/theme-colors.ts';
import type { WordBorder } from '#docx/model/borders.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { hexColor, isOn, valOf } from '#docx/read/markup.ts';
import { resolveTableBorders } from '#docx/read/tables/borders.ts';
import { formatBorders, formatGrid, tableCellStyles } from '#docx/read/tables/conditional-formats.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';

/**
 * Draws table styles as small SVG data URLs and offers them as choices. `tableStyleChoices` joins
 * the document's own styles with the usual looks, and each choice has a getter that calls
 * `tableStylePicture` only when its picture is read. That function asks the conditional formats
 * about each cell of a grid and turns shading, text color and borders into paths. Pictures of
 * usual looks are kept in a map for the whole module, while those of stored styles are drawn anew
 * on each read.
 */
const [width, height, rows, columns] = [60, 40, 5, 5];

/**
 * Keyed by the full XML of a style, which is made with the theme's colors, so a look whose XML
 * differs under another theme gets its own entry. Entries stay as long as the module does.
 */
const pictures = new Map<string, string>();

/** Those of the document's own making come first. Pictures are drawn as they are shown, since there are a hundred. */
export function tableStyleChoices(model: WordDocumentModel): readonly Choice[] {
  const styles = stylesOf(model);
  const hex = themeHex(styles.theme);
  const stored = children(styles.root, 'style').filter(style => attr(style, 'type') === 'table');
  const nameOf = (style: XmlNode) => (valOf(style, 'name') ?? '').toLowerCase();
  // Names are compared in lower case. Where two stored styles share a name, the later one wins
  // here.
  const byName = new Map(stored.map(style => [nameOf(style), attr(style, 'styleId')]));
  const drawn = (id: string) => tableStylePicture(styles.chain(id, 'table').map(({ node }) => node));
  const usual = tableLooks.map((look): Choice => {
    const { id: value, label, group } = look;
    return {
      value,
      label,
      group,
      get picture() {
        // The document may have given it another look.
        const own = byName.get(look.name.toLowerCase());
        // A stored style goes past the map: the XML generated from the usual look would say
        // nothing of how the document has changed it.
        if (own !== undefined) return drawn(own);
        const xml = tableStyleXml(look, hex);
        const picture = pictures.get(xml) ?? tableStylePicture([parseXmlText(xml)]);
        pictures.set(xml, picture);
        return picture;
      },
    };
  });
  const known = new Set(tableLooks.map(({ name }) => name.toLowerCase()));
  const own = stored.flatMap((style): Choice | readonly [] => {
    const id = attr(style, 'styleId');
    const isListed = id !== styles.defaultTableStyle && !isOn(child(style, 'semiHidden'));
    // A stored style named like a usual look already stands among the usual ones, where its
    // picture comes from the document; listing it here too would show it twice.
    if (!isListed || known.has(nameOf(style))) return [];
    return {
      value: id,
      label: valOf(style, 'name') ?? '',
      group: tr('In This Document'),
      get picture() {
        return drawn(id);
      },
    };
  });
  return [...own, ...usual];
}

/** Five rows of five cells, read as a page reads them; `chain` holds the styles, the most basic first. */
export function tableStylePicture(chain: readonly XmlNode[], options = usualOptions): string {
  const grid = formatGrid(chain, undefined, options, rows, columns);
  const around = resolveTableBorders(undefined, chain);
  const [across, down] = [width / columns, height / rows];
  const fills: string[] = [];
  const lines: string[] = [];
  for (let at = 0; at < rows * columns; at++) {
    // Cells are counted row by row: `at` 7 is row 1, column 2.
    const [row, column] = [Math.floor(at / columns), at % columns];
    const formats = tableCellStyles(grid, row, column, column + 1);
    const region = { top: row, bottom: row + 1, left: column, right: column + 1 };
    // Outer sides take the table's frame and inner ones its inside lines; what the conditional
    // formats say for this cell is spread last and so overrides both.
    const edges = {
      top: row === 0 ? around.top : around.insideH,
      bottom: row === rows - 1 ? around.bottom : around.insideH,
      left: column === 0 ? around.left : around.insideV,
      right: column === columns - 1 ? around.right : around.insideV,
      ...formatBorders(formats, region),
    };
    // The last format that names a real value wins. Empty and `auto` values are passed over, so
    // that a color from an earlier format still shows through.
    const last = (holder: string, name: string, value: string) =>
      formats
        .map(({ node }) => attr(child(child(node, holder), name), value))
        .findLast(each => each !== '' && each !== 'auto');
    const [x, y] = [column * across, row * down];
    const fill = last('tcPr', 'shd', 'fill');
    if (fill)
      fills.push(`<path fill="${hexColor(fill, '#ffffff')}" d="M${x} ${y}h${across}v${down}h-${across}z"/>`);
    const ink = hexColor(last('rPr', 'color', 'val') ?? '', '#666666');
    // A dash stands for the text, halfway down the cell and 3 units in from both sides: in row 0,
    // column 1 it starts at 15, 4 and is 6 long.
    lines.push(`<path stroke="${ink}" d="M${x + 3} ${y + down / 2}h${across - 6}"/>`);
    const line = (border: WordBorder | undefined, path: string) => {
      if (border && !('kind' in border)) lines.push(`<path stroke="${border.color}" d="${path}"/>`);
    };
    // Neighbors both draw the edge they share, so where they differ the cell drawn later lies on
    // top.
    line(edges.top, `M${x} ${y}h${across}`);
    line(edges.bottom, `M${x} ${y + down}h${across}`);
    line(edges.left, `M${x} ${y}v${down}`);
    line(edges.right, `M${x + across} ${y}v${down}`);
  }
  // Fills come before lines, since a later cell's shading would otherwise cover borders already
  // drawn. The view box reaches one unit beyond the grid on each side, which leaves room for the
  // outer half of the frame's strokes.
  const drawn = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-1 -1 ${width + 2} ${height + 2}" width="62" height="42"><path fill="#fff" d="M0 0h${width}v${height}h-${width}z"/>${fills.join('')}${lines.join('')}</svg>`;
  // The colors contain `#`, which would cut a data URL short if it weren't encoded.
  return `data:image/svg+xml,${encodeURIComponent(drawn)}`;
}
