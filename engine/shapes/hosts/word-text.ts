// Text in shapes: Word documents keep it as paragraphs of their own markup, slides and worksheets as those of drawings.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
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

/** Paragraphs of a drawing; `halfPoints` is the size of text that has none of its own. */
export const drawingParagraphs = (content: LosslessNode, halfPoints: number): string =>
  walk(content, 'p')
    .map(paragraph => {
      const align = attribute(first(first(paragraph, 'pPr'), 'jc'), 'val');
      const side = alignments.find(([word]) => word === align)?.[1];
      const runs = walk(paragraph, 'r').map(run => drawingRun(run, halfPoints));
      return `<a:p>${side ? `<a:pPr algn="${side}"/>` : ''}${runs.join('')}<a:endParaRPr sz="${halfPoints * 50}"/></a:p>`;
    })
    .join('');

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

/** Paragraphs of a Word document; `body` is the text of a drawn shape. */
export function wordParagraphs(body: LosslessNode): string {
  const level = first(first(body, 'lstStyle'), 'lvl1pPr');
  const usual = Number(attribute(first(level, 'defRPr'), 'sz')) || 1800;
  const paragraphs = elements(body, 'p').map(paragraph => {
    const align = attribute(first(paragraph, 'pPr'), 'algn') ?? attribute(level, 'algn');
    const side = alignments.find(([, drawing]) => drawing === align)?.[0];
    const runs = elements(paragraph).map(part => wordRun(part, usual));
    return `<w:p><w:pPr><w:spacing w:before="0" w:after="0" w:line="240" w:lineRule="auto"/>${side ? `<w:jc w:val="${side}"/>` : ''}</w:pPr>${runs.join('')}</w:p>`;
  });
  return paragraphs.join('') || '<w:p/>';
}

function wordRun(part: LosslessNode, usual: number): string {
  const name = localName(part);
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
