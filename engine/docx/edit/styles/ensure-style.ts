// Brings a built-in style into a document that uses it for the first time.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { mainPartRoot, withPrefix, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { type BuiltInStyle, builtInStyles } from './built-in-styles.ts';

/** The id under which the document has a built-in style; nothing for one that nobody knows. */
export function ensureStyle(edit: WordEdit, id: string): string | undefined {
  const style = builtInStyles.find(each => each.id === id);
  const stored = storedStyles(mainPartRoot(edit, 'styles'));
  // Documents in other languages have ids of their own, but the names of built-in styles are the same everywhere.
  const known =
    stored.find(each => attribute(each, 'styleId') === id) ??
    stored.find(each => attribute(first(each, 'name'), 'val')?.toLowerCase() === style?.name.toLowerCase());
  if (known) return attribute(known, 'styleId');
  if (!style) return undefined;
  // Other styles are based on this one, and go over to it.
  if (id !== 'Normal' && !stored.some(isDefault('paragraph'))) ensureStyle(edit, 'Normal');
  const root = writeMainPart(edit, 'styles');
  const xml = withPrefix(styleXml(style, storedStyles(root)), prefixOfRoot(root));
  opened(root).children.push(parseElement(xml));
  return id;
}

/** The id of the paragraph style with this name, in whatever case; nothing for one that nobody knows. */
export function ensureStyleNamed(edit: WordEdit, name: string): string | undefined {
  const isNamed = (other: string | undefined) => other?.toLowerCase() === name.toLowerCase();
  const stored = storedStyles(mainPartRoot(edit, 'styles')).find(
    each => attribute(each, 'type') === 'paragraph' && isNamed(attribute(first(each, 'name'), 'val')),
  );
  if (stored) return attribute(stored, 'styleId');
  const builtIn = builtInStyles.find(each => each.type === 'paragraph' && isNamed(each.name));
  return builtIn && ensureStyle(edit, builtIn.id);
}

const storedStyles = (root: LosslessNode | undefined) => (root ? elements(root, 'style') : []);

const isDefault = (type: string) => (style: LosslessNode) =>
  attribute(style, 'type') === type && /^(?:1|true|on)$/.test(attribute(style, 'default') ?? '');

function styleXml(style: BuiltInStyle, stored: readonly LosslessNode[]): string {
  const { id, name, type, priority, quick, next, paragraph, run } = style;
  const base = stored.find(isDefault(type));
  const baseId = attribute(base, 'styleId');
  const says = [
    `<w:name w:val="${name}"/>`,
    baseId === undefined ? '' : `<w:basedOn w:val="${baseId}"/>`,
    next && baseId ? `<w:next w:val="${baseId}"/>` : '',
    `<w:uiPriority w:val="${priority}"/>`,
    priority === 99 || /^heading [2-9]/.test(name) ? '<w:unhideWhenUsed/>' : '',
    quick || name.startsWith('heading') ? '<w:qFormat/>' : '',
    paragraph ? `<w:pPr>${paragraph}</w:pPr>` : '',
    run ? `<w:rPr>${run}</w:rPr>` : '',
  ];
  const more = id === 'Normal' ? ' w:default="1"' : '';
  return `<w:style w:type="${type}"${more} w:styleId="${id}">${says.join('')}</w:style>`;
}
