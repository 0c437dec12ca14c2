// Saves pages as pictures: the one in front as a file, or all of them into a new folder.
import { kestro } from '#bridge/kestro.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { type ShowDialog, withProgress } from '#pages/output/with-progress.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { ViewHost } from '#pages/shared/document-view.ts';
import type { ExportAnswer } from '#shared/channels/export.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents.ts';
import type { Scene } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { encodePicture, type PictureFormat } from './encode-picture.ts';

/** What can be saved: pages of one document, each painted when it is asked for. */
export interface PictureSource {
  readonly document: () => Pick<OpenedDocument, 'docId' | 'name'>;
  readonly count: () => number;
  /** The page in front, from 0. */
  readonly current: () => number;
  readonly paint: (index: number) => Promise<OffscreenCanvas>;
  /** The page for a PDF or an SVG picture, with its pictures inside it. */
  readonly scene: (index: number) => Promise<Scene>;
  readonly host: Pick<ViewHost, 'notify' | 'showError'>;
}

/** The commands of a view whose pages are slides. */
export const pictureCommands = commandTable(
  (view: { readonly pictures: PictureSource; openDialog: ShowDialog }) => ({
    source: view.pictures,
    show: (dialog: Parameters<ShowDialog>[0]) => view.openDialog(dialog),
    enabled: view.pictures.count() > 0,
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
      run: ({ source, show }) => tellSaved(source.host, saveAll(source, show)),
    },
  ],
);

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

async function saveAll(source: PictureSource, show: ShowDialog): Promise<ExportAnswer> {
  const { docId, name } = source.document();
  const target = await kestro().request(IPC.chooseSlidePictures, { docId, suggestedName: name });
  if (!target.ok) return target;
  const { token, format } = target;
  return withProgress(show, tr('Saving pictures…'), async (tell, signal) => {
    let answer: ExportAnswer = { ok: false, cancelled: true };
    const count = source.count();
    for (let index = 0; index < count && !signal.aborted; index++) {
      const picture = isDrawnFromPage(format)
        ? { page: await source.scene(index) }
        : { data: await encodePicture(await source.paint(index), format as PictureFormat) };
      const isLast = index === count - 1;
      answer = await kestro().request(IPC.writeSlidePicture, {
        token,
        number: index + 1,
        ...picture,
        isLast,
      });
      if (!answer.ok) return answer;
      tell((index + 1) / count);
    }
    return signal.aborted ? { ok: false, cancelled: true } : answer;
  });
}
