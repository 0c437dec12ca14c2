// Shows a PDF file with the browser's own viewer, which has its pages, search and zoom.
import type { DocumentViewFactory } from '#pages/shared/document-view.ts';
import { Viewer } from './viewer.ts';

export const openPdf: DocumentViewFactory = async document => {
  const element = window.document.createElement('iframe');
  element.className = 'viewer pdf-viewer';
  element.title = document.name;
  return new Viewer(document, { element, show: address => (element.src = address) });
};
