// The pane that offers the document's styles, tells the present one, and shows on the pages what has which.
import { Checkbox, Dropdown, Option } from '@fluentui/react-components';
import { useState } from 'react';
import type { ListedStyle } from '#docx/edit/styles/style-list.ts';
import { usedStyles } from '#docx/edit/styles/used-styles.ts';
import { OptionList } from '#pages/shared/dialogs/option-list.tsx';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { useStore } from '#pages/shared/store.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { styleColor } from './formatting-guides.ts';
import { shownStyles } from './shown-styles.ts';
import { styleTile } from './style-tile.ts';

/**
 * Describes a side pane and renders its body: two command buttons, a filtered list of styles and
 * two checkboxes. Whatever touches the document goes through the view's commands, looked up by id,
 * so the pane itself holds only the chosen list and whether entries are drawn in their own look.
 * The guides' state lives in `view.guides`, which the second checkbox switches and the list reads
 * to show its color marks.
 */
export const stylesPane = (view: WordRooms): SidePane => ({
  id: 'styles',
  title: tr('Styles'),
  label: tr('Styles Pane'),
  icon: 'TextEffects',
  shortcut: 'Mod+Alt+Shift+S',
  side: 'right',
  body: () => <StylesPane view={view} />,
});

/**
 * The keys serve as the dropdown's option values and as the cases of `stylesOfList`; a key without
 * a case there would give the recommended list.
 */
const lists = { recommended: tr('Recommended'), used: tr('In use'), all: tr('All styles') };
type Listed = keyof typeof lists;

/** What is at hand in the gallery comes first, then what the text has beside it. */
function stylesOfList({ session }: WordRooms, which: Listed): readonly ListedStyle[] {
  const all = shownStyles(session.document.model);
  if (which === 'all') return all;
  const used = usedStyles(session.document);
  if (which === 'used') return all.filter(({ id }) => used.has(id));
  // The second filter leaves out quick styles, so one that is also in use appears once. With A
  // quick and both A and B used, the list is A, B. The ids are React keys, so a style must not
  // come twice.
  return [...all.filter(({ quick }) => quick), ...all.filter(({ id, quick }) => !quick && used.has(id))];
}

/**
 * Ids of commands; each is run with the id of the style that was right-clicked.
 */
const tileMenu = ['style.update', 'style.modify', 'style.delete'];

function StylesPane({ view }: { readonly view: WordRooms }) {
  const { commands } = useStore(view);
  const [which, setWhich] = useState<Listed>('recommended');
  const [isPreview, setPreview] = useState(true);
  const { guides } = view;
  // One command answers three questions: its value is the id of the entry to mark, `enabled`
  // decides whether entries can be clicked, and running it applies a style. Without it nothing is
  // marked and the entries are disabled.
  const present = commands.get('style.apply');
  const run = (id: string, value?: string) => void commands.get(id)?.run(value);
  return (
    <div className="styles-pane">
      <div className="style-buttons">
        {['style.create', 'font.plain'].map(id => (
          <button key={id} type="button" disabled={!commands.get(id)?.enabled} onClick={() => run(id)}>
            {commands.get(id)?.label}
          </button>
        ))}
      </div>
      <Dropdown
        size="small"
        aria-label={tr('Styles to show')}
        value={lists[which]}
        selectedOptions={[which]}
        onOptionSelect={(_, { optionValue }) => setWhich(optionValue as Listed)}
      >
        {Object.entries(lists).map(([id, label]) => (
          <Option key={id} value={id}>
            {label}
          </Option>
        ))}
      </Dropdown>
      <OptionList className="style-list" aria-label={tr('Styles')} waitsForEnter>
        {stylesOfList(view, which).map(style => (
          <button
            key={style.id}
            type="button"
            role="option"
            aria-selected={style.id === present?.value}
            disabled={!present?.enabled}
            style={isPreview ? styleTile(style).style : undefined}
            onClick={() => run('style.apply', style.id)}
            onContextMenu={event => {
              // Keeps the browser's own context menu from opening over this one.
              event.preventDefault();
              const at = { x: event.clientX, y: event.clientY };
              // The menu hands back a command id, and the style goes along as its value, so the
              // command gets the clicked style even when that isn't the present one.
              openPopupMenu(event.currentTarget, at, tileMenu, commands, id => run(id, style.id));
            }}
          >
            {guides.isShown && <i style={{ background: styleColor(style.id) }} />}
            <span>{style.name}</span>
            <small>{style.type === 'character' ? 'a' : '¶'}</small>
          </button>
        ))}
      </OptionList>
      <Checkbox
        label={tr('Show preview')}
        checked={isPreview}
        onChange={(_, { checked }) => setPreview(checked === true)}
      />
      <Checkbox
        label={tr('Formatting guides on the pages')}
        checked={guides.isShown}
        onChange={(_, { checked }) => guides.show(checked === true)}
      />
    </div>
  );
}
