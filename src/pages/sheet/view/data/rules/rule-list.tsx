// The list of the sheet's conditional formats. What is changed here shows at once.
import { Button, Checkbox } from '@fluentui/react-components';
import { useState } from 'react';
import { DialogFrame } from '#pages/shared/dialogs/dialog-frame.tsx';
import { Icon } from '#pages/shared/icons/icon.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { ListedRule } from '#xlsx/edit/data/rules/listed-rules.ts';
import type { GraphicRule } from '#xlsx/edit/data/rules/new-rule.ts';
import { IconSample } from './icon-sample.tsx';
import { openRuleDialog, shownLook } from './rule-dialog.tsx';
import { ruleName, ruleTest } from './rule-names.ts';

/**
 * The rules are read before the dialog opens, so its first render already has them.
 */
export async function openRuleList(view: SheetEditor): Promise<void> {
  const rules = await view.client.run('rules');
  view.openDialog(() => <RuleList view={view} first={rules} />);
}

/**
 * `first` only fills the state at the start. After each change the rows come from the client
 * again.
 */
function RuleList({ view, first }: { readonly view: SheetEditor; readonly first: readonly ListedRule[] }) {
  const { client } = view;
  // Rows keep their keys where they move, and so the focus of the button that moves them.
  const [{ rules, keys }, show] = useState({ rules: first, keys: first.map((_, at) => at) });
  // The dialog of a single rule calls `back` however it ends, so the list returns with the rules
  // as they are stored by then.
  const close = () => view.openDialog(undefined);
  const back = () => view.do(openRuleList(view));
  // `done` is already running when it gets here. The rules are read once it has ended, and rules
  // and keys are set in one step, so a render can't pair new rows with old keys. If the change
  // fails, the list stays as it was. `nextKeys` must follow the new order and length of the rules.
  const change = (done: Promise<unknown>, nextKeys = keys) =>
    view.do(done.then(() => client.run('rules')).then(next => show({ rules: next, keys: nextKeys })));
  // Needs a neighbor on that side, which the disabled buttons of the first and last row see to.
  // Otherwise `with(-1, …)` would count from the end and overwrite the last entry.
  const move = (at: number, by: 1 | -1) => {
    // Reads both entries from the untouched list, as `with` returns a copy. Moving the second row
    // down turns [4, 7, 9] into [4, 9, 7].
    const swapped = (list: readonly number[]) => list.with(at, list[at + by]).with(at + by, list[at]);
    // The client gets the rules' own `index` values in their new order and not the positions of
    // the rows. The keys are swapped alike, so each row keeps its identity.
    change(client.run('orderRules', swapped(rules.map(({ index }) => index))), swapped(keys));
  };
  return (
    <DialogFrame
      title={tr('Conditional Formats')}
      width={720}
      look="rule-list"
      close={close}
      actions={
        <>
          <Button onClick={() => view.do(openRuleDialog(view, 'cell', undefined, back))}>
            {tr('New Rule…')}
          </Button>
          <Button appearance="primary" onClick={close}>
            {tr('Close')}
          </Button>
        </>
      }
    >
      {rules.length === 0 && <p>{tr('The sheet has no conditional formats.')}</p>}
      {rules.map((rule, at) => (
        <RuleRow
          key={keys[at]}
          rule={rule}
          first={at === 0}
          last={at === rules.length - 1}
          move={by => move(at, by)}
          stop={stops => change(client.run('stopAtRule', rule.index, stops))}
          edit={() => view.do(openRuleDialog(view, (rule.graphic ?? ruleTest(rule))!.kind, rule, back))}
          remove={() => change(client.run('deleteRule', rule.index), keys.toSpliced(at, 1))}
        />
      ))}
    </DialogFrame>
  );
}

/**
 * Editing is disabled for a rule that has neither a graphic nor a test which `ruleTest` can read.
 * The list relies on this when it takes the `kind` of one or the other without a check.
 */
function RuleRow({
  rule,
  first,
  last,
  move,
  stop,
  edit,
  remove,
}: {
  readonly rule: ListedRule;
  readonly first: boolean;
  readonly last: boolean;
  readonly move: (by: 1 | -1) => void;
  readonly stop: (stops: boolean) => void;
  readonly edit: () => void;
  readonly remove: () => void;
}) {
  const { format } = rule;
  // Other kinds of fill have no single color to show, so the sample stays without a background.
  const fill = format?.fill?.kind === 'solid' ? format.fill.color : undefined;
  // The sample shows fill, color, bold and italic. Underline, strikethrough and border don't
  // appear in it.
  const look = { fill, color: format?.font?.color, bold: format?.font?.bold, italic: format?.font?.italic };
  // The buttons show an icon only, so the label goes into the title.
  const button = (icon: string, label: string, run: () => void, disabled = false) => (
    <Button appearance="subtle" icon={<Icon name={icon} />} title={label} disabled={disabled} onClick={run} />
  );
  return (
    <div>
      {rule.graphic ? (
        <GraphicLook rule={rule.graphic} />
      ) : (
        <span className="rule-look" style={format && shownLook(look)}>
          {format ? '123' : ''}
        </span>
      )}
      <span className="rule-name" title={ruleName(rule)}>
        {ruleName(rule)}
      </span>
      <code title={rule.ranges}>{rule.ranges}</code>
      <Checkbox
        label={tr('Stop if true')}
        checked={rule.stops}
        onChange={(_, { checked }) => stop(checked === true)}
      />
      {button('ArrowUp', tr('Move Up'), () => move(-1), first)}
      {button('ArrowDown', tr('Move Down'), () => move(1), last)}
      {button('Edit', tr('Edit Rule'), edit, !rule.graphic && !ruleTest(rule))}
      {button('Delete', tr('Delete Rule'), remove)}
    </div>
  );
}

function GraphicLook({ rule }: { readonly rule: GraphicRule }) {
  // There is one stop for each icon, so the position of a stop is the place of its icon. The
  // sample ends after three, also for a set of five.
  if (rule.kind === 'icons') {
    return (
      <span className="rule-look">
        {rule.stops.slice(0, 3).map((_, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an icon is its place in the set
          <IconSample key={place} set={rule.set} place={place} />
        ))}
      </span>
    );
  }
  // A bar runs from its color to white, and a scale through the colors of its stops in their
  // order. `join` puts the commas between them that the gradient needs.
  const colors = rule.kind === 'bar' ? [rule.color, '#FFFFFF'] : rule.stops.map(({ color }) => color);
  return <span className="rule-look" style={{ background: `linear-gradient(90deg, ${colors.join()})` }} />;
}
