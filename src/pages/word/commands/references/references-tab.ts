// The ribbon's tab for contents, notes, citations, captions and indexes.
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, named, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { noteConversions } from '#pages/word/commands/note-commands.ts';
import { tr } from '#types/tr.ts';
import { citationStyleChoices } from './citation-commands.ts';

/**
 * Arranges the controls of the tab in groups and holds no behaviour of its own. Nearly all
 * controls name a command by its id, such as citation.insert or caption.table, and the command
 * tables say what happens when it runs. An id that is changed there has to be changed here too.
 * The exceptions are the menu of note conversions, which is passed in whole, and the choice of
 * citation style, whose list is built from the same styles that its command accepts.
 */
export const referencesTab: RibbonTab = {
  id: 'references',
  label: tr('References'),
  groups: [
    {
      label: tr('Table of Contents'),
      rank: 2,
      controls: [
        large('contents.insert'),
        button('contents.custom', true),
        rows,
        button('contents.update', true),
      ],
    },
    {
      label: tr('Footnotes'),
      rank: 1,
      controls: [
        large('note.footnote'),
        large('note.endnote'),
        button('note.next', true),
        named(tr('More Notes'), 'ArrowSwap', noteConversions),
        rows,
        button('note.previous', true),
        // Its icon alone, as it is wanted rarely: names of other groups have room then.
        button('note.options'),
      ],
    },
    {
      label: tr('Citations & Bibliography'),
      rank: 1,
      controls: [
        large('citation.insert'),
        button('citation.sources', true),
        button('citation.edit', true),
        rows,
        { kind: 'choice', command: 'citation.style', choices: citationStyleChoices, width: 150 },
        button('citation.bibliography', true),
      ],
    },
    {
      label: tr('Captions ¦of figures'),
      rank: 1,
      controls: [
        large('caption.insert'),
        button('caption.table', true),
        rows,
        button('reference.cross', true),
      ],
    },
    {
      label: tr('Index'),
      controls: [large('index.mark'), button('index.insert', true)],
    },
    {
      label: tr('Table of Authorities'),
      controls: [large('authorities.mark'), button('authorities.insert', true)],
    },
  ],
};
