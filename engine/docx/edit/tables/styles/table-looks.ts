// The table styles that a person can choose from, in the colors of the document's theme.
import { tr } from '#types/tr.ts';

export interface TableLook {
  /** As documents know the style. */
  readonly id: string;
  /** The name under which styles are listed everywhere, whatever the language. */
  readonly name: string;
  readonly label: string;
  /** A theme color such as `accent1`; lines of plain styles are gray. */
  readonly color?: string;
  readonly kind: 'grid' | 'plain' | 'light' | 'lines' | 'header' | 'full';
}

const kinds: readonly (readonly [TableLook['kind'], string, string, string])[] = [
  ['light', 'GridTable1Light', 'Grid Table 1 Light', tr('Light Grid')],
  ['lines', 'ListTable2', 'List Table 2', tr('Lines')],
  ['header', 'GridTable4', 'Grid Table 4', tr('Colored Header')],
  ['full', 'GridTable5Dark', 'Grid Table 5 Dark', tr('Filled')],
];

export const tableLooks: readonly TableLook[] = [
  { id: 'TableGrid', name: 'Table Grid', label: tr('Table Grid'), kind: 'grid' },
  { id: 'PlainTable4', name: 'Plain Table 4', label: tr('Plain'), kind: 'plain' },
  ...kinds.flatMap(([kind, id, name, label]) => [
    { id, name, label, kind },
    ...[1, 2, 3, 4, 5, 6].map(accent => ({
      id: `${id}-Accent${accent}`,
      name: `${name} Accent ${accent}`,
      label: tr('{style}, Accent {accent}', { style: label, accent }),
      color: `accent${accent}`,
      kind,
    })),
  ]),
];

/** What the styles are made of: lines around and between cells, and the looks of certain rows and columns. */
export function tableStyleXml(
  { id, name, kind, color }: TableLook,
  hex: (color: string, tint?: string) => string,
) {
  const theme = color ?? 'text1';
  const paint = (tint?: string) =>
    `w:color="${hex(theme, tint)}" w:themeColor="${theme}"${tint ? ` w:themeTint="${tint}"` : ''}`;
  const fill = (tint?: string) =>
    `<w:shd w:val="clear" w:color="auto" w:fill="${hex(theme, tint)}" w:themeFill="${theme}"${tint ? ` w:themeFillTint="${tint}"` : ''}/>`;
  const edges = (sides: readonly string[], look: string, size = 4) =>
    sides.map(side => `<w:${side} w:val="single" w:sz="${size}" w:space="0" ${look}/>`).join('');
  const all = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'];
  const borders: Readonly<Record<TableLook['kind'], string>> = {
    grid: edges(all, 'w:color="auto"'),
    plain: '',
    light: edges(all, paint('66')),
    lines: edges(['top', 'bottom', 'insideH'], paint('99')),
    header: edges(all, paint('99')),
    full: edges(all, 'w:color="FFFFFF" w:themeColor="background1"'),
  };
  const part = (type: string, run: string, cell: string) =>
    `<w:tblStylePr w:type="${type}">${run && `<w:rPr>${run}</w:rPr>`}${cell && `<w:tcPr>${cell}</w:tcPr>`}</w:tblStylePr>`;
  const bold = '<w:b/><w:bCs/>';
  const white = `${bold}<w:color w:val="FFFFFF" w:themeColor="background1"/>`;
  const isStrong = kind === 'header' || kind === 'full';
  const band = kind === 'light' || kind === 'plain' ? '' : fill('33');
  const below = `<w:tcBorders>${edges(['bottom'], paint('99'), 12)}</w:tcBorders>`;
  const above = `<w:tcBorders>${edges(['top'], paint(kind === 'full' ? undefined : '99'))}</w:tcBorders>`;
  const parts =
    kind === 'grid'
      ? ''
      : [
          part('firstRow', isStrong ? white : bold, isStrong ? fill() : kind === 'plain' ? '' : below),
          part('lastRow', kind === 'full' ? white : bold, kind === 'full' ? fill() : above),
          part('firstCol', kind === 'full' ? white : bold, kind === 'full' ? fill() : ''),
          part('lastCol', kind === 'full' ? white : bold, kind === 'full' ? fill() : ''),
          ...(band ? [part('band1Vert', '', band), part('band1Horz', '', band)] : []),
        ].join('');
  const bands = kind === 'grid' ? '' : '<w:tblStyleRowBandSize w:val="1"/><w:tblStyleColBandSize w:val="1"/>';
  const lines = borders[kind] && `<w:tblBorders>${borders[kind]}</w:tblBorders>`;
  const margins =
    '<w:tblInd w:w="0" w:type="dxa"/>' +
    lines +
    '<w:tblCellMar><w:top w:w="0" w:type="dxa"/><w:left w:w="108" w:type="dxa"/><w:bottom w:w="0" w:type="dxa"/><w:right w:w="108" w:type="dxa"/></w:tblCellMar>';
  const whole = kind === 'full' ? `<w:tcPr>${fill('33')}</w:tcPr>` : '';
  const spacing = '<w:pPr><w:spacing w:after="0" w:line="240" w:lineRule="auto"/></w:pPr>';
  return `<w:style w:type="table" w:styleId="${id}"><w:name w:val="${name}"/><w:uiPriority w:val="${kind === 'grid' ? 39 : 49}"/>${spacing}<w:tblPr>${bands}${margins}</w:tblPr>${whole}${parts}</w:style>`;
}
