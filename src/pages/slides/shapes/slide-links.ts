// The files from which a presentation's charts and objects come, as the pane of linked files shows them.
import { toBase64 } from '#core/bytes/base64.ts';
import type { DocumentLink, LinkEditor, LinkedWorkbook } from '#pages/shared/links/link-editor.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

const idOf = (slide: Slide, shape: SlideShape) => `${slide.partPath} ${shape.id}`;

export function slideLinks(view: SlidesView): LinkEditor {
  const found = function* () {
    for (const slide of view.deck.slides) {
      for (const shape of slide.shapes) {
        const target = shape.chartData?.linkedFile ?? shape.oleLink?.target;
        if (target !== undefined) yield { slide, shape, target };
      }
    }
  };
  const edit = async (
    name: string,
    links: readonly DocumentLink[],
    change: (link: DocumentLink) => { readonly link: string | null; readonly linkSource?: string },
  ): Promise<readonly string[]> => {
    const wanted = new Map(links.map(link => [link.id, link]));
    const operations = [...found()].flatMap(({ slide, shape }): DeckOperation[] => {
      const link = wanted.get(idOf(slide, shape));
      if (!link || !shape.chartData) return [];
      const frameId = String(shape.id);
      return [{ type: 'chart.data', slideIndex: slide.index, frameId, change: change(link) }];
    });
    if (operations.length > 0) await view.edit(operations, { name });
    return operations.length < links.length ? [tr('Objects of other programs stay linked as they are.')] : [];
  };
  const content = ({ bytes }: LinkedWorkbook) => toBase64(bytes);
  return {
    get docId() {
      return view.docId;
    },
    get readOnly() {
      return view.readOnly;
    },
    links: async () =>
      [...found()].map(({ slide, shape, target }) => ({
        id: idOf(slide, shape),
        target,
        what: tr('{name} on slide {number}', { name: shape.name, number: slide.index + 1 }),
        isFixed: !shape.chartData,
      })),
    update: links => {
      const files = new Map(links.map(([{ id }, file]) => [id, file]));
      const changed = links.map(([link]) => link);
      return edit(tr('Update Links'), changed, ({ id }) => ({ link: content(files.get(id)!) }));
    },
    lead: (links, file) =>
      edit(tr('Change Source'), links, () => ({ link: content(file), linkSource: file.address })),
    break: links => edit(tr('Break Links'), links, () => ({ link: null })),
  };
}
