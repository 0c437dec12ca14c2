// The ribbon's controls, each drawn from a command.
import { Menu, MenuItem, MenuList, MenuPopover, MenuTrigger } from '@fluentui/react-components';
import { memo, useContext } from 'react';
import type { Command } from '#pages/shared/commands/command.ts';
import type { Choice, RibbonControl } from '#pages/shared/commands/ribbon.ts';
import { shownShortcut } from '#pages/shared/commands/shortcuts.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { ColorPicker } from '#pages/shared/pickers/color-picker.tsx';
import { FontPicker } from '#pages/shared/pickers/font-picker.tsx';
import { SizePicker } from '#pages/shared/pickers/size-picker.tsx';
import { TypedList } from '#pages/shared/pickers/typed-list.tsx';
import { lengthUnit, usualLengths } from '#pages/shared/settings/lengths.ts';
import { useStore } from '#pages/shared/store.ts';
import { useLaterCommands, useShownCommands, useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { textLanguage } from '#types/tr.ts';
import { ControlLetters, controlKey } from './control-letters.ts';
import { FoldedGallery, Gallery } from './gallery.tsx';
import { OpeningButton } from './opening-button.tsx';
import { TablePicker } from './table-picker.tsx';
import { Tip } from './tip.tsx';
import { useRun } from './use-run.ts';

/** Typing and moving about change few of them, so each is drawn anew only for itself. */
export const RibbonControlView = memo(function RibbonControlView({
  control,
}: {
  readonly control: RibbonControl;
}) {
  // Looked up before the return for breaks, as hooks must be called in the same order on each
  // draw. A change of the context draws the control anew even where memo finds the same `control`.
  const letters = useContext(ControlLetters).get(controlKey(control));
  if (control.kind === 'break') return null;
  return (
    <span className="ribbon-control" data-letters={letters}>
      {control.kind === 'menu' ? <CommandMenu control={control} /> : <CommandControl control={control} />}
    </span>
  );
});

/** A control whose command isn't there now stands disabled, so that the ribbon keeps its shape. */
function CommandControl({
  control,
}: {
  readonly control: Exclude<RibbonControl, { kind: 'break' | 'menu' }>;
}) {
  // `run` binds the command's id, so each picker and list below hands over only the value that was
  // chosen.
  const runCommand = useRun();
  const [command = missing(control.command)] = useShownCommands([control.command]);
  // Its result is dropped: the call is there so that a change of the unit draws this anew, and
  // `usualLengths()` is then asked again. It can't move into the `length` case, since a hook must
  // not depend on a condition.
  useStore(lengthUnit);
  const run = (value: string) => runCommand(command.id, value);
  // What the font, size, color and typed pickers have in common. For a color, the control's own
  // fields are spread after these and win where a name is in both.
  const picker = { value: command.value, disabled: !command.enabled, label: command.label, choose: run };
  switch (control.kind) {
    case 'button':
    case 'toggle':
      return <RibbonButton command={command} large={control.large} text={control.text} />;
    case 'font':
      return <FontPicker {...picker} families={control.choices} />;
    case 'size':
      return <SizePicker {...picker} />;
    case 'color':
      return <ColorPicker {...picker} {...control} icon={<Icon name={command.icon} />} />;
    case 'choice':
      return control.named ? (
        // biome-ignore lint/a11y/noLabelWithoutControl: the list within it has the field
        <label className="ribbon-field">
          {command.label}
          <ChoiceList control={control} command={command} choose={run} />
        </label>
      ) : (
        <ChoiceList control={control} command={command} choose={run} />
      );
    case 'typed':
    case 'length':
      return (
        // No label: the field has its name already, and would take that of its button from there.
        <span className="ribbon-field">
          {command.label}
          <TypedList
            {...picker}
            choices={control.kind === 'length' ? usualLengths() : control.choices}
            width={control.width ?? 78}
          />
        </span>
      );
    case 'tableSize':
      return <TablePicker command={command} choose={run} />;
    case 'gallery':
      if (control.button) return <FoldedGallery control={control} command={command} choose={run} />;
      return <Gallery control={control} command={command} choose={run} />;
  }
}

/**
 * The id serves as the label, and there is no icon. A button for a missing command 'x' therefore
 * shows the text 'x', because `RibbonButton` writes the label wherever an icon is lacking.
 */
const missing = (id: string): Command => ({ id, label: id, enabled: false, run: () => {} });

/**
 * Draws the button for one command, with its label written out if it is large, asks for text or
 * has no icon. Only the first '…' of the label is cut, and only here: the tip gets the command as
 * it is.
 */
export function RibbonButton({
  command,
  large = false,
  text = false,
}: {
  readonly command: Command;
  readonly large?: boolean;
  readonly text?: boolean;
}) {
  const run = useRun();
  // `checked` may be undefined, and then React leaves `aria-pressed` out: the button is a plain
  // one. With false it is a toggle that isn't pressed, so the two must not be merged.
  const { id, label, icon, enabled, checked } = command;
  return (
    <Tip command={command}>
      <button
        type="button"
        className="ribbon-button"
        data-large={large}
        data-key-tip=""
        aria-pressed={checked}
        disabled={!enabled}
        onClick={() => run(id)}
      >
        <Icon name={icon} size={large ? 'large' : 'small'} />
        {(large || text || !icon) && <span>{label.replace('…', '')}</span>}
      </button>
    </Tip>
  );
}

/**
 * Draws a menu whose entries are commands. The `opening` command, if there is one, runs each time
 * the menu opens, and the entries follow from `useShownCommands` as it changes them.
 */
function CommandMenu({ control }: { readonly control: Extract<RibbonControl, { kind: 'menu' }> }) {
  const { opening = '' } = control;
  const run = useRun();
  const { questions } = useWorkbench();
  // This gives a function, which is called only when the menu opens. The `opening` command is so
  // looked up at that moment, not at the last draw.
  const commands = useLaterCommands();
  /** The keys stay with the menu. */
  const readEntries = async () => commands().get(opening)?.run();
  // Absent commands leave the menu, while a control of their own would stand disabled. If none is
  // left, `some` finds nothing enabled and the opening button is disabled too.
  const listed = useShownCommands(control.commands).filter(({ absent }) => !absent);
  return (
    <Menu
      hasIcons
      onOpenChange={(_event, { open }) => {
        // Closing calls this handler as well, hence the check. The menu doesn't wait for the
        // command. As `readEntries` is async, an error thrown at once also becomes a rejection,
        // and `catch` shows it.
        if (open) readEntries().catch(error => questions.showError(error));
      }}
    >
      <MenuTrigger disableButtonEnhancement>
        <OpeningButton
          name={control.label}
          label={control.large || control.text || !control.icon ? control.label : undefined}
          icon={control.icon}
          large={control.large}
          roomy={control.named === true && !control.large}
          disabled={!listed.some(({ enabled }) => enabled)}
        />
      </MenuTrigger>
      <MenuPopover>
        <MenuList>
          {listed.map(({ id, label, icon, shortcut, enabled, checked }) => (
            <MenuItem
              key={id}
              icon={<Icon name={checked ? 'Checkmark' : icon} />}
              disabled={!enabled}
              secondaryContent={shownShortcut(shortcut)}
              onClick={() => run(id)}
            >
              {label}
            </MenuItem>
          ))}
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}

/** Widths are those of English words; most languages have longer ones. */
const roomForWords = textLanguage() === 'en' ? 1 : 1.3;

/** Of an entry that only shows what is there. */
const shownNow = '\0now';

/**
 * A native select for the command's value. `choose` gets the value of the entry, or the command's
 * present value for the extra entry, whose own mark must not get out. The width is in pixels
 * before the factor for longer words: the usual 120 becomes 156 where that is 1.3.
 */
function ChoiceList({
  control,
  command,
  choose,
}: {
  readonly command: Command;
  readonly choose: (value: string) => void;
  readonly control: Extract<RibbonControl, { kind: 'choice' }>;
}) {
  const { value } = command;
  const listed = control.choices.find(choice => choice.value === value);
  // The extra entry is needed in two cases. A value that isn't among the choices would otherwise
  // leave the select without a fitting entry. With `isOfOne`, a listed value is shown by a hidden
  // copy: a select reports no change if its present entry is chosen again, but with the copy
  // selected, picking the real one does.
  const standsApart = !listed || control.isOfOne === true;
  return (
    <select
      className="ribbon-select"
      style={{ width: (control.width ?? 120) * roomForWords }}
      title={control.named ? undefined : command.label}
      data-key-tip=""
      disabled={!command.enabled}
      value={standsApart ? shownNow : value}
      onChange={({ target }) => choose(target.value === shownNow ? (value ?? '') : target.value)}
      onKeyDown={event => {
        // Going through the entries chooses none of them: the list opens, and Enter does.
        if (event.altKey || (event.key !== 'ArrowDown' && event.key !== 'ArrowUp')) return;
        // Without this the browser would move the selection itself, and each arrow press could run
        // the command through `onChange`.
        event.preventDefault();
        // Browsers allow this only upon an action of the person, so it has to stay directly in the
        // key handler.
        event.currentTarget.showPicker();
      }}
    >
      {standsApart && (
        <option value={shownNow} hidden={listed !== undefined}>
          {listed?.label ?? value ?? ''}
        </option>
      )}
      {[...Map.groupBy(control.choices, ({ group }) => group)].map(([group, choices]) =>
        group === undefined ? (
          <Options key="" choices={choices} />
        ) : (
          <optgroup key={group} label={group}>
            <Options choices={choices} />
          </optgroup>
        ),
      )}
    </select>
  );
}

/**
 * Returns the bare options without an element around them, as they must stand directly in the
 * select or its `optgroup`. The value is the key, so values must differ within one list.
 */
const Options = ({ choices }: { readonly choices: readonly Choice[] }) =>
  choices.map(({ value, label }) => (
    <option key={value} value={value}>
      {label}
    </option>
  ));
