// What a slide, layout or master says about itself before its shapes: background, name, and what it hides.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { EMPTY, END, START, XmlTokens } from '#core/xml/tokens.ts';
import { chartObjectAttribute } from '#pptx/stored/markup/attributes.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { TextCache } from '#pptx/stored/markup/text-cache.ts';
import { childIn, childrenIn, vocabularyOf } from '#pptx/stored/markup/vocabularies.ts';
import { slideBindings } from '#pptx/stored/shape-index/slide-root.ts';
import { nativeDrawingReadView } from './read-view.ts';

export interface FormatView {
  /** A canonical text of the background; "" when the part can't be read, or says two things. */
  readonly background: string;
  readonly hideMasterGraphics: boolean;
  /** Missing when the part can't be read. */
  readonly root?: { readonly hidden: boolean; readonly name?: string };
}

const views = new TextCache<FormatView>(64_000_000, readFormatView);

/** The format of a slide, layout or master, read from the head of its text once. Never fails. */
export function formatView(text: string): FormatView {
  return views.get(text);
}

/** Forgets the formats that were read. */
export function clearSlideFormatViews(): void {
  views.clear();
}

function readFormatView(text: string): FormatView {
  const root = headOf(text);
  if (root === undefined || !['sld', 'sldLayout', 'sldMaster'].includes(root.localName)) {
    return { background: '', hideMasterGraphics: false };
  }
  const flag = (name: string) => decodeSlideXmlEntities(chartObjectAttribute(root.xml, name) ?? '').trim();
  const isOff = (value: string) => value === '0' || value === 'false';
  const slide = childIn(root, 'p', 'cSld');
  const name = slide && chartObjectAttribute(slide.xml, 'name');
  return {
    background: backgroundView(childIn(slide, 'p', 'bg')),
    hideMasterGraphics: isOff(flag('showMasterSp')),
    root: { hidden: isOff(flag('show')), ...(name !== undefined && { name: decodeSlideXmlEntities(name) }) },
  };
}

/** The part up to its shapes, which may be many, with its open elements closed. */
function headOf(text: string): NativeElement | undefined {
  const tokens = new XmlTokens(text);
  const open: string[] = [];
  try {
    for (let kind = tokens.next(); kind; kind = tokens.next()) {
      if (kind === END) open.pop();
      if (kind !== START && kind !== EMPTY) continue;
      const name = text.slice(tokens.start + 1, tokens.nameEnd);
      if (open.length === 2 && !/(?:^|:)bg$/.test(name)) {
        const ends = open.toReversed().map(each => `</${each}>`);
        return presentationRoot(text.slice(0, tokens.start) + ends.join(''));
      }
      if (kind === START) open.push(name);
    }
    return presentationRoot(text);
  } catch {
    return undefined;
  }
}

function presentationRoot(text: string): NativeElement | undefined {
  const root = rootElement(text, /\sxmlns/.test(text) ? undefined : slideBindings);
  return vocabularyOf(root.namespace) === 'p' ? root : undefined;
}

const fills = ['noFill', 'solidFill', 'gradFill', 'blipFill', 'pattFill', 'grpFill'];

function backgroundView(background: NativeElement | undefined): string {
  if (background === undefined) return '';
  const properties = childIn(background, 'p', 'bgPr');
  const reference = childIn(background, 'p', 'bgRef');
  if (properties !== undefined && reference !== undefined) return '';
  if (reference !== undefined) return `<p:bg>${nativeDrawingReadView(reference)}</p:bg>`;
  if (properties === undefined) return '<p:bg/>';
  const own = childrenIn(properties, 'a').filter(child => fills.includes(child.localName));
  return own.length > 1 ? '' : `<p:bg><p:bgPr>${own.map(nativeDrawingReadView).join('')}</p:bgPr></p:bg>`;
}
