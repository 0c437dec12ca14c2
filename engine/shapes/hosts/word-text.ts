// Text in shapes: Word documents keep it as paragraphs of their own markup, slides and worksheets as those of drawings.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';

const alignments: readonly (readonly [word: string, drawing: string])[] = [
  ['left', 'l'],
  ['center', 'ctr'],
  ['right', 'r'],
  ['both', 'just'],
  ['start', 'l'],
  ['end', 'r'],
];
const themeInks: readonly (readonly [word: string, drawing: string])[] = [
  ['text1', 'tx1'],
  ['background1', 'bg1'],
  ['text2', 'tx2'],
  ['background2', 'bg2'],
  ['hyperlink', 'hlink'],
  ['followedHyperlink', 'folHlink'],
];

const isOn = (look: LosslessNode | undefined, name: string) => {
  const found = first(look, name);
  return found !== undefined && !['0', 'false', 'none', 'off'].includes(attribute(found, 'val') ?? '1');
};

/** What shapes need to know of the Word document that they come from. */
export interface WordSurroundings {
  /** The size of text that has none of its own. */
  readonly halfPoints: number;
  /** How the items of a list are numbered, such as `decimal` or `bullet`. */
  formatOf(list: string, level: string): string | undefined;
}

/** Of how lists are numbered, all that drawings have as well. */
const schemes: Readonly<Record<string, string>> = {
  lowerLetter: 'alphaLcPeriod',
  upperLetter: 'alphaUcPeriod',
  lowerRoman: 'romanLcPeriod',
  upperRoman: 'romanUcPeriod',
};

/** Paragraphs of a drawing. */
export const drawingParagraphs = (content: LosslessNode, around: WordSurroundings): string =>
  walk(content, 'p')
    .map(paragraph => {
      const { halfPoints } = around;
      const properties = first(paragraph, 'pPr');
      const align = attribute(first(properties, 'jc'), 'val');
      const side = alignments.find(([word]) => word === align)?.[1];
      const runs = runsIn(paragraph).map(run =>
        localName(run) === 'm' ? serialize(run) : drawingRun(run, halfPoints),
      );
      const item = first(properties, 'numPr');
      const level = attribute(first(item, 'ilvl'), 'val') ?? '0';
      const format = item && around.formatOf(attribute(first(item, 'numId'), 'val') ?? '', level);
      const depth = Math.min(Number(level), 8);
      const place = format ? ` marL="${228_600 * (depth + 1)}" lvl="${depth}" indent="-228600"` : '';
      const mark =
        format === 'bullet'
          ? '<a:buFont typeface="Arial"/><a:buChar char="•"/>'
          : format
            ? `<a:buFont typeface="+mj-lt"/><a:buAutoNum type="${schemes[format] ?? 'arabicPeriod'}"/>`
            : '';
      return `<a:p><a:pPr${place}${side ? ` algn="${side}"` : ''}>${mark}</a:pPr>${runs.join('')}<a:endParaRPr sz="${halfPoints * 50}"/></a:p>`;
    })
    .join('');

/** With the equations among them, which are drawings' own by now. */
const runsIn = (node: LosslessNode): readonly LosslessNode[] =>
  elements(node).flatMap(each => (/^[rm]$/.test(localName(each)) ? each : runsIn(each)));

function drawingRun(run: LosslessNode, halfPoints: number): string {
  const look = first(run, 'rPr');
  const size = Number(attribute(first(look, 'sz'), 'val')) || halfPoints;
  const color = first(look, 'color');
  const theme = attribute(color, 'themeColor');
  const hex = attribute(color, 'val');
  const ink = theme
    ? `<a:schemeClr val="${themeInks.find(([word]) => word === theme)?.[1] ?? theme}"/>`
    : /^[\dA-F]{6}$/i.test(hex ?? '')
      ? `<a:srgbClr val="${hex}"/>`
      : '';
  const family = attribute(first(look, 'rFonts'), 'ascii');
  const flags = [
    isOn(look, 'b') && ' b="1"',
    isOn(look, 'i') && ' i="1"',
    isOn(look, 'u') && ' u="sng"',
    isOn(look, 'strike') && ' strike="sngStrike"',
  ].filter(Boolean);
  const content = `${ink && `<a:solidFill>${ink}</a:solidFill>`}${family ? `<a:latin typeface="${escapeXml(family)}"/>` : ''}`;
  const rules = `<a:rPr lang="en-US" sz="${size * 50}"${flags.join('')}>${content}</a:rPr>`;
  return elements(run)
    .map(part => {
      const name = localName(part);
      if (name === 'br' || name === 'cr') return `<a:br>${rules}</a:br>`;
      const text = name === 't' ? textContent(part) : name === 'tab' ? '\t' : '';
      return text && `<a:r>${rules}<a:t>${escapeText(text)}</a:t></a:r>`;
    })
    .join('');
}

/** The ids of the lists to which items of a text in a shape belong. */
const wordLists = { bullets: '1', numbers: '2' } as const;

/** Those lists, for a part of its own; `name` keeps the numbers from going on with those of other shapes. */
export function wordListDefinitions(name: string): string {
  const levels = (format: string, text: (level: number) => string) =>
    Array.from({ length: 9 }, (_, level) => {
      const place = `<w:pPr><w:ind w:left="${360 * (level + 1)}" w:hanging="360"/></w:pPr>`;
      return `<w:lvl w:ilvl="${level}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text(level)}"/><w:lvlJc w:val="left"/>${place}</w:lvl>`;
    }).join('');
  const { bullets, numbers } = wordLists;
  const definition = (id: string, named: string, content: string) =>
    `<w:abstractNum w:abstractNumId="${id}"><w:multiLevelType w:val="hybridMultilevel"/>${named}${content}</w:abstractNum>`;
  const list = (id: string) => `<w:num w:numId="${id}"><w:abstractNumId w:val="${id}"/></w:num>`;
  return [
    definition(
      bullets,
      '',
      levels('bullet', () => '•'),
    ),
    definition(
      numbers,
      `<w:name w:val="${escapeXml(name)}"/>`,
      levels('decimal', level => `%${level + 1}.`),
    ),
    list(bullets),
    list(numbers),
  ].join('');
}

/** What marks an item, by itself or by its level. */
const markOf = (properties: LosslessNode | undefined) =>
  properties && elements(properties).find(each => /^bu(?:None|Char|Blip|AutoNum)$/.test(localName(each)));

function wordItem(paragraph: LosslessNode, depth: number, level: LosslessNode | undefined): string {
  const mark = markOf(first(paragraph, 'pPr')) ?? markOf(level);
  if (!mark || localName(mark) === 'buNone' || walk(paragraph, 't').length === 0) return '';
  const list = localName(mark) === 'buAutoNum' ? wordLists.numbers : wordLists.bullets;
  return `<w:numPr><w:ilvl w:val="${depth}"/><w:numId w:val="${list}"/></w:numPr>`;
}

/** Paragraphs of a Word document; `body` is the text of a drawn shape. */
export function wordParagraphs(body: LosslessNode): string {
  const styles = first(body, 'lstStyle');
  const paragraphs = elements(body, 'p').map(paragraph => {
    const depth = Number(attribute(first(paragraph, 'pPr'), 'lvl') ?? 0);
    const level = first(styles, `lvl${depth + 1}pPr`) ?? first(styles, 'lvl1pPr');
    const usual = Number(attribute(first(level, 'defRPr'), 'sz')) || 1800;
    const align = attribute(first(paragraph, 'pPr'), 'algn') ?? attribute(level, 'algn');
    const side = alignments.find(([, drawing]) => drawing === align)?.[0];
    const runs = elements(paragraph).map(part => wordRun(part, usual));
    return `<w:p><w:pPr>${wordItem(paragraph, depth, level)}<w:spacing w:before="0" w:after="0" w:line="240" w:lineRule="auto"/>${side ? `<w:jc w:val="${side}"/>` : ''}</w:pPr>${runs.join('')}</w:p>`;
  });
  return paragraphs.join('') || '<w:p/>';
}

function wordRun(part: LosslessNode, usual: number): string {
  const name = localName(part);
  // Equations are Word's own by now.
  if (name.startsWith('oMath')) return serialize(part);
  if (!['r', 'fld', 'br'].includes(name)) return '';
  const look = first(part, 'rPr');
  const on = (flag: string) => {
    const value = attribute(look, flag);
    return value !== undefined && !['0', 'false', 'none', 'noStrike'].includes(value);
  };
  const size = Math.round((Number(attribute(look, 'sz')) || usual) / 50);
  const family = attribute(first(look, 'latin'), 'typeface');
  const fonts = family && !family.startsWith('+') ? escapeXml(family) : '';
  const rules = [
    fonts && `<w:rFonts w:ascii="${fonts}" w:hAnsi="${fonts}"/>`,
    on('b') && '<w:b/>',
    on('i') && '<w:i/>',
    on('strike') && '<w:strike/>',
    wordColor(first(first(look, 'solidFill'))),
    `<w:sz w:val="${size}"/>`,
    on('u') && '<w:u w:val="single"/>',
  ].filter(Boolean);
  const content =
    name === 'br'
      ? '<w:br/>'
      : `<w:t xml:space="preserve">${escapeText(textContent(first(part, 't') ?? ''))}</w:t>`;
  return `<w:r><w:rPr>${rules.join('')}</w:rPr>${content}</w:r>`;
}

function wordColor(color: LosslessNode | undefined): string {
  const value = attribute(color, 'val');
  if (!color || !value) return '';
  if (localName(color) === 'srgbClr') return `<w:color w:val="${value}"/>`;
  if (localName(color) !== 'schemeClr') return '';
  const theme = themeInks.find(([, drawing]) => drawing === value)?.[0];
  const name = theme ?? { dk1: 'dark1', lt1: 'light1', dk2: 'dark2', lt2: 'light2' }[value] ?? value;
  return `<w:color w:val="auto" w:themeColor="${name}"/>`;
}
