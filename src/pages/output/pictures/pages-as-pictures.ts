// Saves pages as pictures: the one in front as a file, or all of them into a new folder.
import { kestro } from '#bridge/kestro.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { type ShowDialog, withProgress } from '#pages/output/with-progress.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { type OpeningView, openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { ViewHost } from '#pages/shared/document-view.ts';
import type { ExportAnswer } from '#shared/channels/export.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import type { Scene } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { encodePicture, type PictureFormat } from './encode-picture.ts';

/** What can be saved: pages of one document, each painted when it is asked for. */
export interface PictureSource {
  readonly document: () => Pick<OpenedDocument, 'docId' | 'name'>;
  readonly pages: () => readonly { readonly hidden?: boolean }[];
  /** The page in front, from 0. */
  readonly current: () => number;
  readonly paint: (index: number) => Promise<OffscreenCanvas>;
  /** The page for a PDF or an SVG picture, with its pictures inside it. */
  readonly scene: (index: number) => Promise<Scene>;
  readonly host: Pick<ViewHost, 'notify' | 'showError'>;
}

/** The commands of a view whose pages are slides. */
export const pictureCommands = commandTable(
  (view: OpeningView & { readonly pictures: PictureSource }) => ({
    view,
    source: view.pictures,
    enabled: view.pictures.pages().length > 0,
  }),
  [
    {
      id: 'file.savePicture',
      label: tr('Save Slide as Picture…'),
      icon: 'ImageArrowForward',
      run: ({ source }) => tellSaved(source.host, saveOne(source)),
    },
    {
      id: 'file.savePictures',
      label: tr('Save All Slides as Pictures…'),
      icon: 'ImageMultiple',
      run: ({ source, view }) =>
        withHiddenSlides(view, tr('Save Slides as Pictures'), withHidden =>
          tellSaved(source.host, saveAll(source, view.openDialog.bind(view), withHidden)),
        ),
    },
  ],
);

/** Asks whether hidden slides are to be saved, too, where there are some: whoever hid them may not want that. */
export function withHiddenSlides(
  view: OpeningView & { readonly pictures: PictureSource },
  title: string,
  save: (withHidden: boolean) => Promise<void>,
): Promise<void> | undefined {
  if (!view.pictures.pages().some(({ hidden }) => hidden)) return save(false);
  const fields = [{ id: 'hidden', label: tr('Hidden slides'), kind: 'switch', value: false }] as const;
  openForm(view, title, [{ fields }], ({ hidden }) => save(hidden === true));
  return undefined;
}

const saveOne = (source: PictureSource): Promise<ExportAnswer> => {
  const { docId, name } = source.document();
  const index = source.current();
  return savePicture(docId, `${name.replace(/\.[^.]+$/, '')} ${index + 1}`, {
    canvas: () => source.paint(index),
    scene: () => source.scene(index),
  });
};

/** Asks for a file, and saves a picture there in the kind that was chosen. */
export async function savePicture(
  docId: string,
  suggestedName: string,
  picture: { readonly canvas: () => Promise<OffscreenCanvas>; readonly scene: () => Promise<Scene> },
): Promise<ExportAnswer> {
  const target = await kestro().request(IPC.savePicture, { docId, suggestedName });
  if (!target.ok) return target;
  const { token, format } = target;
  if (isDrawnFromPage(format))
    return kestro().request(IPC.writePicture, { token, page: await picture.scene() });
  const data = await encodePicture(await picture.canvas(), format as PictureFormat);
  return kestro().request(IPC.writePicture, { token, data });
}

/** Files that hold shapes and text, not points. */
const isDrawnFromPage = (format: string) => format === 'pdf' || format === 'svg';

async function saveAll(source: PictureSource, show: ShowDialog, withHidden: boolean): Promise<ExportAnswer> {
  const { docId, name } = source.document();
  const target = await kestro().request(IPC.chooseSlidePictures, { docId, suggestedName: name });
  if (!target.ok) return target;
  const { token, format } = target;
  return withProgress(show, tr('Saving pictures…'), async (tell, signal) => {
    let answer: ExportAnswer = { ok: false, cancelled: true };
    const indexes = source.pages().flatMap(({ hidden }, index) => (hidden && !withHidden ? [] : [index]));
    for (const [done, index] of indexes.entries()) {
      if (signal.aborted) break;
      const picture = isDrawnFromPage(format)
        ? { page: await source.scene(index) }
        : { data: await encodePicture(await source.paint(index), format as PictureFormat) };
      const isLast = done === indexes.length - 1;
      answer = await kestro().request(IPC.writeSlidePicture, {
        token,
        number: index + 1,
        ...picture,
        isLast,
      });
      if (!answer.ok) return answer;
      tell((done + 1) / indexes.length);
    }
    return signal.aborted ? { ok: false, cancelled: true } : answer;
  });
}
