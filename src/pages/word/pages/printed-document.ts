// A document as print and export take it: all its pages, with what they mean to people who have a PDF read aloud.
import { headingsOf, mainLanguage } from '#docx/output/headings.ts';
import { pdfStructure } from '#docx/output/pdf-structure.ts';
import type { PrintedPages } from '#pages/output/printed-pages.ts';
import type { PageView } from './page-view.ts';

export function printedDocument(view: PageView): PrintedPages {
  view.layOutUntil(() => false);
  const { pages } = view;
  const lang = mainLanguage(pages.document);
  return {
    count: pages.count,
    page: index => pages.printedScene(index),
    headings: headingsOf(pages.document),
    structure: pdfStructure(pages.document),
    ...(lang && { info: { lang } }),
  };
}
