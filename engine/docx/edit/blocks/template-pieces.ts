// The ready-made pieces that a Word template keeps for the documents made from it: they are read here, and new ones go
// among them.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { creator, renamed } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { documentOf } from '#docx/edit/clipboard/copied-document.ts';
import { documentBlocks } from '#docx/edit/clipboard/paste-document.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import { runCommand } from '#docx/edit/session/run-command.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { mainDocumentPart } from '#docx/read/parts/main-part.ts';

/** Where a piece goes: to the caret, or to the place that it is made for. */
export type PieceKind = 'text' | 'cover' | 'header' | 'footer';

export interface TemplatePiece {
  readonly name: string;
  readonly kind: PieceKind;
  /** Its first words. */
  readonly preview: string;
  /** A small document that holds it, with its styles, lists and pictures. */
  readonly document: () => Uint8Array;
}

/** The galleries of pieces with a place of their own. Prompts of content controls are no pieces to choose from. */
const galleries: Readonly<Record<string, PieceKind | undefined>> = {
  coverPg: 'cover',
  hdrs: 'header',
  ftrs: 'footer',
  placeholder: undefined,
};
const galleryOf: Readonly<Record<PieceKind, string>> = {
  text: 'autoTxt',
  cover: 'coverPg',
  header: 'hdrs',
  footer: 'ftrs',
};
const types = 'application/vnd.openxmlformats-officedocument.wordprocessingml.';
const packageLinks = '_rels/.rels';

export function templatePieces(template: OfficePackage): readonly TemplatePiece[] {
  const part = template.related(mainDocumentPart(template), 'glossaryDocument');
  if (part === undefined) return [];
  let opened: WordEditingDocument | undefined;
  const holder = () => (opened ??= openPieces(template, part));
  return docParts(storedTree(template, part)).flatMap(each => {
    const { name, kind } = described(each);
    const body = first(each, 'docPartBody');
    if (!name || !kind || !body) return [];
    const document = () => documentOf(holder(), elements(body));
    return [{ name, kind, preview: firstWords(body), document }];
  });
}

/** The template with one more piece, which takes the place of one of the same name and kind. */
export function withTemplatePiece(
  template: OfficePackage,
  {
    name,
    kind,
    document,
  }: { readonly name: string; readonly kind: PieceKind; readonly document: OfficePackage },
): OfficePackage {
  const base = withPiecesPart(template);
  const part = base.related(mainDocumentPart(base), 'glossaryDocument')!;
  const start = { paragraph: 0, offset: 0 };
  const { document: filled } = runCommand(openPieces(base, part), { anchor: start, focus: start }, edit => {
    const blocks = documentBlocks(document)(edit);
    edit.body.children = [...blocks];
    return undefined;
  });
  const named = creator(filled.prefix);
  const piece = named('docPart', {}, [
    named('docPartPr', {}, [
      named('name', { val: name }),
      named('category', {}, [named('name', { val: 'General' }), named('gallery', { val: galleryOf[kind] })]),
      named('behaviors', {}, [named('behavior', { val: kind === 'cover' ? 'pg' : 'content' })]),
      named('guid', { val: newGuid() }),
    ]),
    named('docPartBody', {}, elements(filled.body)),
  ]);
  const others = docParts(storedTree(base, part)).filter(each => {
    const other = described(each);
    return other.kind !== kind || other.name?.toLowerCase() !== name.toLowerCase();
  });
  const parts = new StagedParts(filled.package);
  parts.take(part, withRoot(filled.tree, 'glossaryDocument', named('docParts', {}, [...others, piece])));
  parts.take(packageLinks, base.partVersion(packageLinks)!);
  parts.setContentType(part, `${types}document.glossary+xml`);
  return changedPackage(filled.package, parts);
}

const docParts = (tree: LosslessNode): readonly LosslessNode[] => {
  const list = first(first(tree), 'docParts');
  return list ? elements(list, 'docPart') : [];
};

function described(piece: LosslessNode): { readonly name?: string; readonly kind?: PieceKind } {
  const about = first(piece, 'docPartPr');
  const name = attribute(first(about, 'name'), 'val');
  const gallery = attribute(first(first(about, 'category'), 'gallery'), 'val') ?? '';
  const kind = Object.hasOwn(galleries, gallery) ? galleries[gallery] : 'text';
  return { ...(name && { name }), ...(kind && { kind }) };
}

/** The part of the pieces as a document without text: so they come and go like any text, with all that they need. */
function openPieces(template: OfficePackage, part: string): WordEditingDocument {
  const parts = new StagedParts(template);
  for (const link of elements(first(parts.write(packageLinks))!))
    if (attribute(link, 'Type')?.endsWith('/officeDocument')) setAttribute(link, 'Target', `/${part}`);
  const tree = storedTree(template, part);
  const named = creator(prefixOfRoot(first(tree)!));
  parts.take(part, withRoot(tree, 'document', named('body', {}, [named('p')])));
  parts.setContentType(part, `${types}document.main+xml`);
  return new WordEditingDocument(parseDocx(changedPackage(template, parts)));
}

/** The part with its root under another name, which keeps its namespaces, around this alone. */
function withRoot(tree: LosslessNode, local: string, content: LosslessNode): LosslessNode {
  const root = first(tree)!;
  const other = { ...renamed(root, local), children: [content] };
  return { ...tree, children: tree.children.map(each => (each === root ? other : each)) };
}

/** The template with a place for pieces, which look as its text does. */
function withPiecesPart(template: OfficePackage): OfficePackage {
  const parts = new StagedParts(template);
  const main = mainDocumentPart(template);
  if (parts.related(main, 'glossaryDocument')) return template;
  const xml =
    '<w:glossaryDocument xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><w:docParts></w:docParts></w:glossaryDocument>';
  const part = parts.add('word/glossary/document.xml', xml, `${types}document.glossary+xml`);
  parts.relate(main, 'glossaryDocument', part);
  const styles = parts.related(main, 'styles');
  if (styles) {
    const own = parts.add('word/glossary/styles.xml', parts.partVersion(styles)!, `${types}styles+xml`);
    parts.relate(part, 'styles', own);
  }
  return changedPackage(template, parts);
}

const firstWords = (body: LosslessNode): string =>
  walk(body, 'p')
    .filter(paragraph => walk(paragraph, 'p').every(each => each === paragraph))
    .map(paragraph => walk(paragraph, 't').map(textContent).join(''))
    .join(' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, 120);

/** The address of the template that the document was made from, as its settings have it. */
export function attachedTemplate({ package: pkg, model }: WordEditingDocument): string | undefined {
  const settings = pkg.related(model.part, 'settings');
  const links = settings === undefined ? [] : pkg.relationships(settings);
  return links.find(({ type, external }) => external && type.endsWith('/attachedTemplate'))?.target;
}
