// The files from which a presentation's charts and objects come, as the pane of linked files shows them.
import { toBase64 } from '#core/bytes/base64.ts';
import { readLinkedFile } from '#core/linked-files/linked-file.ts';
import { refusalOf } from '#pages/charts/data/stored-data.ts';
import type { DocumentLink, LinkEditor, LinkedWorkbook } from '#pages/shared/links/link-editor.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { fileOf, linkedContent } from '#pages/slides/worksheets/linked-worksheets.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { OleLink, SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { worksheetProgram } from '#pptx/edit/worksheets/worksheet-frame.ts';
import { tr } from '#types/tr.ts';
import { storedOn } from './slide-charts.ts';

/**
 * Joins path and id so that equal shape ids on two slides stay distinct. `links` hands these out
 * and `edit` matches by them, so both must build them here.
 */
const idOf = (slide: Slide, shape: SlideShape) => `${slide.partPath} ${shape.id}`;

/**
 * A target for which no file name can be read is shown as it is written.
 */
const nameOfFile = (target: string) => readLinkedFile(target)?.name ?? target;

/** Charts that update themselves need nobody. */
export const readsOtherFiles = ({ slides }: DeckModel): boolean =>
  slides.some(({ shapes }) =>
    shapes.some(
      ({ chartData, oleLink }) =>
        (chartData?.linkedFile && !chartData.updatesItself) || oleLink?.progId === worksheetProgram,
    ),
  );

/**
 * How one command treats the two kinds of link. For a chart, `link` is the new workbook in base64,
 * or null to cut the link, and `linkSource` is given only when the source itself changes.
 */
interface SlideLinkChange {
  chart(link: DocumentLink): { readonly link: string | null; readonly linkSource?: string };
  /** Of a linked object; without an answer it stays as it is. */
  object(frame: ObjectFrame, link: DocumentLink): Promise<ObjectChange | undefined>;
}

interface ObjectChange {
  readonly operation: DeckOperation;
  /** What the person has to look after. */
  readonly doubt?: string | undefined;
}

/**
 * `at` is spread into operations as it is, so its keys must be those that the operations expect.
 */
interface ObjectFrame {
  readonly at: { readonly slideIndex: number; readonly frameId: string };
  readonly link: OleLink;
}

/** What a worksheet shows from now on. */
async function replaced(
  { at }: ObjectFrame,
  linked: ReturnType<typeof linkedContent>,
): Promise<ObjectChange | undefined> {
  // Without content there is no change to make, and `edit` then reports the object as staying as
  // it is.
  const shown = await linked;
  return shown && { operation: { type: 'worksheet.replace', ...at, ...shown.content }, doubt: shown.doubt };
}

/**
 * Lists the links of all slides and offers three commands on them: `update`, `lead` and `break`.
 * Each command only supplies a `SlideLinkChange`; the shared `edit` finds the shapes, gathers the
 * operations, sends them as one edit and returns the sentences to show the person.
 */
export function slideLinks(view: SlideEditor): LinkEditor {
  // Walks the deck anew at each call, so that listing and editing both see its present state. A
  // chart's linked file goes before an object link, and a shape without either target is passed
  // over.
  const found = function* () {
    for (const slide of view.deck.slides) {
      for (const shape of slide.shapes) {
        const target = shape.chartData?.linkedFile ?? (shape.oleLink && fileOf(shape.oleLink));
        if (target !== undefined) yield { slide, shape, target };
      }
    }
  };
  // Returns one message for each object left as it was, then the doubts and refusals. An empty
  // list means that there is nothing to tell.
  const edit = async (
    name: string,
    links: readonly DocumentLink[],
    change: SlideLinkChange,
  ): Promise<readonly string[]> => {
    // Only shapes found in the deck are looked up here, so a link whose shape has gone since it
    // was listed is skipped without a message.
    const wanted = new Map(links.map(link => [link.id, link]));
    const operations: DeckOperation[] = [];
    const kept: DocumentLink[] = [];
    const doubts: string[] = [];
    for (const { slide, shape } of found()) {
      const link = wanted.get(idOf(slide, shape));
      const at = { slideIndex: slide.index, frameId: String(shape.id) };
      if (link && shape.chartData) {
        const edit = change.chart(link);
        // The change is checked against the stored chart before it is queued. If `storedOn` yields
        // undefined, there is nothing to check and the change goes in; a refused one is left out
        // and its reason reported, while the other links still go ahead.
        const stored = await storedOn(view, slide, shape);
        const refusal = stored && (await refusalOf(stored, edit));
        if (refusal === undefined) operations.push({ type: 'chart.data', ...at, change: edit });
        else doubts.push(`${link.what}: ${refusal}`);
      } else if (link && shape.oleLink) {
        const changed = await change.object({ at, link: shape.oleLink }, link);
        if (changed) operations.push(changed.operation);
        else kept.push(link);
        // A doubt does not hold back the operation: the same object can be changed and reported.
        if (changed?.doubt) doubts.push(`${link.what}: ${changed.doubt}`);
      }
    }
    // All operations go in one edit under one name, and if every link was refused or kept, no edit
    // is made at all.
    if (operations.length > 0) await view.edit(operations, { name });
    const staying = kept.map(({ what, target }) =>
      tr('{what} stays as it is: {file} has its cells no longer.', { what, file: nameOfFile(target) }),
    );
    return [...staying, ...doubts];
  };
  const content = ({ bytes }: LinkedWorkbook) => toBase64(bytes);
  return {
    get docId() {
      return view.docId;
    },
    get readOnly() {
      return view.readOnly;
    },
    get part() {
      return view.showsMasters ? 'masters' : 'slides';
    },
    // Slide numbers count from one, so index 0 reads as slide 1. Objects that are neither charts
    // nor worksheets are marked as fixed.
    links: async () =>
      [...found()].map(({ slide, shape, target }) => ({
        id: idOf(slide, shape),
        target,
        what: tr('{name} on slide {number}', { name: shape.name, number: slide.index + 1 }),
        isFixed: !shape.chartData && shape.oleLink?.progId !== worksheetProgram,
        ...(shape.chartData?.updatesItself && { updatesItself: true }),
      })),
    update: links => {
      // Pairs each link with its own workbook by id. The lookups below can be asserted because
      // `edit` hands back only links from this same list.
      const files = new Map(links.map(([{ id }, file]) => [id, file]));
      const changed = links.map(([link]) => link);
      return edit(tr('Update Links'), changed, {
        chart: ({ id }) => ({ link: content(files.get(id)!) }),
        object: (frame, { id }) =>
          replaced(frame, linkedContent(fileOf(frame.link), frame.link, files.get(id)!.bytes)),
      });
    },
    // Gives every link the same file, whereas `update` reads one for each. Charts also get the
    // file's address as their new source.
    lead: (links, file) =>
      edit(tr('Change Source'), links, {
        chart: () => ({ link: content(file), linkSource: file.address }),
        object: frame => replaced(frame, linkedContent(file.address, frame.link, file.bytes)),
      }),
    break: links =>
      edit(tr('Break Links'), links, {
        // A chart keeps its place and loses only the link, while an object is turned into a
        // picture. Objects always get an answer here, so none is reported as staying.
        chart: () => ({ link: null }),
        object: async ({ at }) => ({ operation: { type: 'object.picture', ...at } }),
      }),
  };
}
