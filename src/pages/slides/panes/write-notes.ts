// What is written below the slide in front becomes its notes.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { tr } from '#types/tr.ts';
import { notesWith, type WrittenNotes } from './notes.ts';

/**
 * A correction is an edit with its own name. Other writing passes a `joins` key built from the
 * slide's part path instead, so notes of different slides never share a key.
 */
export function writeNotes(view: SlideEditor, notes: WrittenNotes, isCorrected = false): void {
  const { slide } = view;
  if (!slide) return;
  const next = { ...slide, notes: notesWith(slide.notes, notes) };
  void view.edit([{ type: 'slide.notes', slideIndex: slide.index, ...notes }], {
    foreseen: view.withSlide(next),
    ...(isCorrected ? { name: tr('Automatic Correction') } : { joins: `notes ${slide.partPath}` }),
  });
}
