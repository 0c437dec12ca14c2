// How much text a part of a presentation holds: a slide, its notes, a chart or a diagram.
import { decodeXmlEntities } from '#core/xml/entities.ts';
import { childNamed, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { countWords } from './word-count.ts';

export interface PartStatistics {
  readonly words: number;
  readonly paragraphs: number;
  /** Films and sounds. */
  readonly clips: number;
  readonly hidden: boolean;
  /** The text of the slide's title; empty without one. */
  readonly title: string;
  /** Some of its text keeps itself up to date. */
  readonly hasFields: boolean;
}

const nothing: PartStatistics = {
  words: 0,
  paragraphs: 0,
  clips: 0,
  hidden: false,
  title: '',
  hasFields: false,
};

/** What a part's text counts; nothing at all when it can't be read. */
export function partStatistics(text: string): PartStatistics {
  let root: NativeElement;
  try {
    root = rootElement(text);
  } catch {
    return nothing;
  }
  const titles = root.localName === 'chartSpace' ? automaticTitles(text, root) : [];
  const paragraphs = [...paragraphTexts(text, root), ...titles].filter(each => each.trim() !== '');
  return {
    words: paragraphs.reduce((total, each) => total + countWords(each), 0),
    paragraphs: paragraphs.length,
    clips: ['videoFile', 'audioFile', 'wavAudioFile', 'audioCd', 'quickTimeFile'].reduce(
      (total, name) => total + elementsNamed(childNamed(root, 'cSld'), name).length,
      0,
    ),
    hidden: ['0', 'false'].includes(plainAttribute(root, 'show') ?? ''),
    title: titleOf(text, root),
    hasFields: elementsNamed(root, 'fld').length > 0,
  };
}

/** Every paragraph once: what older programs show instead of a new kind of object repeats its text. */
function paragraphTexts(text: string, element: NativeElement): string[] {
  return element.children.flatMap(each => {
    if (each.localName === 'Fallback') return [];
    return each.localName === 'p' ? [paragraphText(text, each)] : paragraphTexts(text, each);
  });
}

/** A field and a break count as one word each, whatever they show. */
function paragraphText(text: string, paragraph: NativeElement): string {
  const pieces = paragraph.children.map(each => {
    if (each.localName === 'br') return ' break ';
    const own = runText(text, each);
    if (each.localName === 'fld') return own.trim() === '' ? '' : ' field ';
    return each.localName === 'r' ? own : '';
  });
  return pieces.join('');
}

function runText(text: string, run: NativeElement): string {
  const texts = run.children.filter(each => each.localName === 't');
  return texts.map(each => decodeXmlEntities(text.slice(each.openingEnd, each.closingStart))).join('');
}

/** Titles that a chart shows without storing their text. */
function automaticTitles(text: string, root: NativeElement): string[] {
  const chart = childNamed(root, 'chart');
  const isAutomatic = (title: NativeElement | undefined) => title !== undefined && !childNamed(title, 'tx');
  const series = elementsNamed(chart, 'ser');
  const name = elementsNamed(series.length === 1 ? childNamed(series[0], 'tx') : undefined, 'v')[0];
  const ownName = name ? decodeXmlEntities(text.slice(name.openingEnd, name.closingStart)) : '';
  const own = isAutomatic(childNamed(chart, 'title')) ? [series.length === 1 ? ownName : 'Chart Title'] : [];
  const axes = (childNamed(chart, 'plotArea')?.children ?? []).filter(each => /^\w+Ax$/.test(each.localName));
  return [...own, ...axes.filter(axis => isAutomatic(childNamed(axis, 'title'))).map(() => 'Axis Title')];
}

function titleOf(text: string, root: NativeElement): string {
  const title = elementsNamed(root, 'sp').find(shape =>
    ['title', 'ctrTitle'].includes(plainAttribute(elementsNamed(shape.children[0], 'ph')[0], 'type') ?? ''),
  );
  const paragraphs = (childNamed(title, 'txBody')?.children ?? []).filter(each => each.localName === 'p');
  const texts = paragraphs.map(paragraph =>
    paragraph.children.map(each => (each.localName === 'br' ? ' ' : runText(text, each))).join(''),
  );
  return texts
    .join(' ')
    .replace(/[\t\v\r\n]/g, ' ')
    .trim();
}
