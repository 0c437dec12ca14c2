// Makes a movie of a presentation: its slides as a show has them, each for as long as it is shown.
import { kestro } from '#bridge/kestro.ts';
import { encodeMovie } from '#pages/output/movie/encode-movie.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { withProgress } from '#pages/output/with-progress.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { movieFrames } from '#pages/slides/show/movie-frames.ts';
import { MovieSounds } from '#pages/slides/show/movie-sounds.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { ExportAnswer } from '#shared/channels/export.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

export const movieCommands = commandTable(
  (view: SlidesView) => ({
    view,
    enabled: view.session.deck.state().slides.some(slide => !slide.hidden),
  }),
  [
    {
      id: 'file.saveMovie',
      label: tr('Save Slides as Movie…'),
      icon: 'Video',
      run: ({ view }) => tellSaved(view.host, saveMovie(view)),
    },
  ],
);

async function saveMovie(view: SlidesView): Promise<ExportAnswer> {
  const { docId, name } = view.pictures.document();
  const slides = view.session.deck.state().slides.filter(slide => !slide.hidden && !slide.stub);
  const show = view.openDialog.bind(view);
  const sounds = new MovieSounds();
  const data = await withProgress(show, tr('Making the movie…'), (tell, signal) =>
    encodeMovie(movieFrames(view.session, slides, sounds), sounds.cues, tell, signal).catch(error => {
      if (!signal.aborted) throw error;
      return undefined;
    }),
  );
  if (!data) return { ok: false, cancelled: true };
  return kestro().request(IPC.exportFile, { docId, suggestedName: name, format: 'mp4', data });
}
