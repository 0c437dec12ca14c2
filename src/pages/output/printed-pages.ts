// What an editor gives to be printed and exported.
import type { PdfDocumentInfo } from '#painting/pdf/document-info.ts';
import type { Heading } from '#painting/pdf/outline.ts';
import type { PdfStructure } from '#painting/pdf/tags/structure.ts';
import type { Scene } from '#types/scene.ts';

/** One of several ways in which a document comes onto paper, such as slides or handouts. */
export interface PageLayout {
  readonly id: string;
  readonly label: string;
  /** What its pages are called, such as slides; pages without it. */
  readonly pages?: string;
}

export interface PrintedPages {
  readonly count: number;
  /** What people call each page, rising, where that isn't its place: slides keep their numbers while others are hidden. */
  readonly numbers?: readonly number[];
  /**
   * Pages are asked for in their order, so that a view may lay each out only now; several before the first has come.
   * Counted from 0.
   */
  page(index: number): Scene | Promise<Scene>;
  /** The same of up to `mostBatchPages`, packed by the thread that lays them out. Only for pages without `headings`. */
  packed?(indexes: readonly number[]): Promise<Uint8Array>;
  readonly info?: PdfDocumentInfo;
  /** Become bookmarks of a PDF. */
  readonly headings?: readonly Heading[];
  /** What the pages mean, for people who have a PDF read aloud. */
  readonly structure?: PdfStructure;
  /** Where links within the document lead: page counted from 0, and points from its top. */
  readonly destinations?: readonly (readonly [anchor: string, page: number, top: number])[];
}
