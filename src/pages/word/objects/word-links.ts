// The files from which a Word document's charts take their numbers, as the pane of linked files shows them.
import { linkedWorkbook } from '#charts/create/linked-workbook.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { chartPartOf, editChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { type DrawingPlace, drawingsIn } from '#docx/edit/objects/find-drawing.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { readyWorkbooks } from '#pages/charts/ready-workbooks.ts';
import type { DocumentLink, LinkEditor } from '#pages/shared/links/link-editor.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';

interface LinkedChart {
  readonly place: DrawingPlace;
  readonly part: string;
  readonly target: string;
  readonly name: string;
}

/** In the story that is open. */
function linkedCharts({ session: { document } }: WordView): readonly LinkedChart[] {
  const parts = new StagedParts(document.package);
  return document.paragraphs.flatMap(({ node }, paragraph) =>
    [...drawingsIn(node)].flatMap(({ position }, at) => {
      const place = { paragraph, id: `#drawing@${at}` };
      const part = chartPartOf(document, place);
      const target = part && linkedWorkbook(parts, part);
      const name = attribute(first(position, 'docPr'), 'name') ?? tr('Chart');
      return part && target ? [{ place, part, target, name }] : [];
    }),
  );
}

export function wordLinks(view: WordView): LinkEditor {
  const edit = async (
    step: string,
    links: readonly DocumentLink[],
    change: (link: DocumentLink) => ChartEdit,
  ): Promise<readonly string[]> => {
    await readyWorkbooks();
    const wanted = new Map(links.map(link => [link.id, link]));
    const commands = linkedCharts(view).flatMap(({ part, place }) => {
      const link = wanted.get(part);
      return link ? [editChart(place, { change: change(link) })] : [];
    });
    view.editOnce(step, edited => {
      let selection: ReturnType<WordCommand>;
      for (const command of commands) selection = command(edited);
      return selection;
    });
    return [];
  };
  return {
    get docId() {
      return view.docId;
    },
    get readOnly() {
      return view.readOnly;
    },
    links: async () => linkedCharts(view).map(({ part, target, name }) => ({ id: part, target, what: name })),
    update: links => {
      const files = new Map(links.map(([{ id }, { bytes }]) => [id, bytes]));
      const changed = links.map(([link]) => link);
      return edit(tr('Update Links'), changed, ({ id }) => ({ link: toBase64(files.get(id)!) }));
    },
    lead: (links, { address, bytes }) =>
      edit(tr('Change Source'), links, () => ({ link: toBase64(bytes), linkSource: address })),
    break: links => edit(tr('Break Links'), links, () => ({ link: null })),
  };
}
