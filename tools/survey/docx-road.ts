// The road of Word documents: read, laid out in pages, saved, typed into and read again.
import { OfficePackage } from '#core/package/office-package.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { renderScene } from '#main/canvas/render-scene.ts';
import { compareFields } from '#tools/word/compare-fields.ts';
import { comparePages } from '#tools/word/page-starts.ts';
import { emuPerPoint } from '#types/units.ts';
import { diagramShapes } from './diagram-shapes.ts';
import type { Road } from './road.ts';

/** No document of this length is worth waiting for. */
const mostPages = 2000;

/**
 * The steps share one model, session and set of pages. In this road only `show` calls for the
 * layout whose pages `measure` counts, so it goes first. `edit` types into the session, and `save`
 * called after it would give the typed text as well.
 */
export const road: Road = async bytes => {
  const model = parseDocx(new OfficePackage(bytes, undefined, { keepBytes: true }));
  const session = new WordEditorSession(model);
  const pages = new WordPages(model, nodeMeasurer(), { markup: { view: 'all' } });
  return {
    async show() {
      // The function is asked whether to stop, which ends the layout of endless documents at about
      // 2000 pages.
      pages.layOut(() => pages.count >= mostPages);
      await renderScene(pages.scene(0), 1);
      return pages.count;
    },
    save: async () => session.document.package.toBytesView(),
    async edit(word) {
      // Without a paragraph there is no place for the caret.
      if (session.document.paragraphs.length === 0) return undefined;
      // The very start of the first paragraph, where `holds` looks for the word.
      session.select(caretAt(0, 0));
      session.run('Typing', replaceSelection(word));
      const { package: edited, part } = session.document.model;
      // Saving takes the edited package and also the one that was opened.
      return packageForSave(edited, part, model.package).toBytesView();
    },
    holds: async word => session.document.paragraphs[0]?.text.startsWith(word) ?? false,
    async measure() {
      const { storedPages, starts } = comparePages(bytes, pages);
      const found = starts.filter(start => start.found).length;
      const fields = compareFields(model);
      // With 10 fields compared and 2 different, 8 are the same.
      const same = fields.compared - fields.different.length;
      const frames = model.images.flatMap(({ graphic, source, width, height }) => {
        // An object id with `#drawing:12` in it gives 12, the id by which the frame is found in
        // its part. Images without one are left out.
        const id = /#drawing:(\d+)/.exec(source.objectId ?? '')?.[1];
        // Points become EMU: 72 points are 914,400.
        const size = { width: width * emuPerPoint, height: height * emuPerPoint };
        return id && graphic?.kind === 'diagram' ? [{ owner: source.part, id, size }] : [];
      });
      // Each pair is hits and the number compared. A measure with nothing to compare is left out,
      // so that it doesn't pass for a score of zero.
      return {
        ...diagramShapes(bytes, frames),
        ...(storedPages !== undefined && { pages: [Number(storedPages === pages.count), 1] as const }),
        ...(fields.compared > 0 && { fields: [same, fields.compared] as const }),
        ...(starts.length > 0 && { pageStarts: [found, starts.length] as const }),
      };
    },
  };
};
