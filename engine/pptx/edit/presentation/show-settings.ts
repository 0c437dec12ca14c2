// Writes how a presentation is shown; what else the file says of its shows stays.
import { setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { ShowSettings } from '#pptx/deck-model/show-settings.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { readCustomShows } from './custom-shows.ts';
import { settingsPart } from './settings-part.ts';

/**
 * Turns the settings of a show into the `showPr` element of the `presProps` part. `slidesElement`
 * works out which slides are shown; `setShowSettings` then edits the element that is there, or one
 * from `newShow`, and adds it to the root if it wasn't there yet.
 */
const kinds = { speaker: 'p:present', browse: 'p:browse', kiosk: 'p:kiosk' } as const;
const drawing = 'http://schemas.openxmlformats.org/drawingml/2006/main';

/** What a show is like where nobody has set one up: a speaker points with a red pen. */
const newShow = () =>
  parseElement(
    `<p:showPr showNarration="1"><p:present/><p:sldAll/><p:penClr><a:prstClr xmlns:a="${drawing}" val="red"/></p:penClr></p:showPr>`,
  );

export function setShowSettings(scope: EditScope, settings: ShowSettings): void {
  // Comes before `settingsPart`, so that an unknown custom show throws before a part is made for
  // it.
  const chosen = slidesElement(scope, settings);
  editPart(scope, settingsPart(scope, 'presProps'), root => {
    const show = opened(first(root, 'showPr') ?? newShow());
    // An element of the right kind stays as it is, with the attributes it has. `first` takes the
    // name without `p:`.
    if (!first(show, kinds[settings.kind].slice(2))) setChild(show, create(kinds[settings.kind]));
    setChild(show, chosen);
    const stated = {
      loop: settings.loops,
      showAnimation: !settings.withoutAnimation,
      useTimings: !settings.isManual,
    };
    for (const [name, on] of Object.entries(stated)) setAttribute(show, name, on ? '1' : '0');
    if (!first(root, 'showPr')) setChild(opened(root), show);
  });
}

function slidesElement({ builder }: EditScope, { slides }: ShowSettings) {
  if (!slides) return create('p:sldAll');
  // The model counts slides from 0 and the file from 1: `from` 0 and `to` 2 become `st` 1 and
  // `end` 3.
  if ('from' in slides) return create('p:sldRg', { st: slides.from + 1, end: slides.to + 1 });
  const id = String(slides.customShow);
  if (!readCustomShows(builder.getPresentationXml()).some(show => show.id === id))
    throw new Error(`Custom show ${id} does not exist`);
  return create('p:custShow', { id });
}
