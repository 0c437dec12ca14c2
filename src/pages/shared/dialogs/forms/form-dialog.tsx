// A form that is agreed to as a whole, with OK or Enter; long ones have tabs.
import { Button, Tab } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog, type AskingView } from '#pages/shared/dialogs/asked-dialog.tsx';
import { DialogTabs } from '#pages/shared/dialogs/dialog-tabs.tsx';
import {
  type FormField,
  type FormGroup,
  type FormTab,
  type FormValues,
  isTakable,
  readValue,
  shownValue,
  textFor,
} from './form.ts';
import { againId, FormFields, textsOf, valuesOf } from './form-fields.tsx';

const isTab = (part: FormGroup | FormTab): part is FormTab => 'groups' in part;
const isGroup = (part: FormGroup | FormTab): part is FormGroup => !isTab(part);

/** Something else that can be done in place of agreeing, such as taking a link away. */
export interface OtherButton {
  readonly label: string;
  /** Gets what all fields say now. */
  readonly run: (values: FormValues) => unknown;
}

/** What the fields said when some of it was refused, and the tab that was in front. */
export interface RefusedForm {
  readonly texts: ReadonlyMap<string, string>;
  readonly front: number;
}

export function FormDialog({
  view,
  title,
  parts,
  take,
  other,
  before,
  again,
}: {
  readonly view: AskingView;
  readonly title: string;
  /** The ids of fields are their own across all tabs. */
  readonly parts: readonly FormGroup[] | readonly FormTab[];
  /** The person agreed; only what was changed is among the values. */
  readonly take: (changed: FormValues) => unknown;
  readonly other?: OtherButton | undefined;
  /** It is open once more. */
  readonly before?: RefusedForm | undefined;
  /** Opens the form once more, with all that was typed, after some of it was refused. */
  readonly again: (before: RefusedForm) => void;
}) {
  const all: readonly (FormGroup | FormTab)[] = parts;
  const groups = all.filter(isGroup);
  const tabs = groups.length > 0 ? [{ label: title, groups }] : all.filter(isTab);
  const fields = tabs.flatMap(tab => tab.groups).flatMap(group => group.fields);
  const [texts, setTexts] = useState(() => before?.texts ?? textsOf(fields));
  const [front, setFront] = useState(before?.front ?? 0);
  const values = valuesOf(fields, texts);
  const isRight = (field: FormField) =>
    field.when?.(values) === false ||
    (isTakable(field, texts.get(field.id)!) &&
      (field.kind !== 'password' ||
        !field.isNew ||
        texts.get(field.id) === (texts.get(againId(field)) ?? '')));
  const agree = () => {
    const changed = fields.filter(field => texts.get(field.id) !== shownValue(field));
    return take(
      Object.fromEntries(changed.map(field => [field.id, readValue(field, texts.get(field.id)!)!])),
    );
  };
  const change = (id: string, text: string) => {
    const field = fields.find(each => each.id === id);
    const value = field && readValue(field, text);
    const set = value === undefined ? {} : (field?.sets?.(value, values) ?? {});
    const next = new Map(texts).set(id, text);
    for (const other of fields) if (other.id in set) next.set(other.id, textFor(other, set[other.id]));
    setTexts(next);
  };
  const instead = async () => {
    view.openDialog(undefined);
    try {
      const done = other?.run(values);
      view.follow?.(done);
      await done;
    } catch (error) {
      await view.host.showError(error);
    }
  };
  return (
    <AskedDialog
      view={view}
      title={title}
      width={460}
      valid={fields.every(isRight)}
      agree={agree}
      refused={() => again({ texts, front })}
      others={other && <Button onClick={instead}>{other.label}</Button>}
    >
      {tabs.length > 1 && (
        <DialogTabs size="small" front={front} turn={setFront}>
          {tabs.map((tab, at) => (
            <Tab
              key={tab.label}
              value={at}
              data-wrong={!tab.groups.flatMap(group => group.fields).every(isRight)}
            >
              {tab.label}
            </Tab>
          ))}
        </DialogTabs>
      )}
      <FormFields key={front} groups={tabs[front]!.groups} texts={texts} change={change} />
    </AskedDialog>
  );
}
