// The tabs of a dialog, which arrow keys turn.
import { type SelectTabEvent, TabList, type TabListProps } from '@fluentui/react-components';

/** The tab in front stays so when the dialog opens and the keyboard comes to its first tab. */
export function DialogTabs<Id extends string | number>({
  front,
  turn,
  ...list
}: Pick<TabListProps, 'size' | 'children'> & {
  readonly front: Id;
  readonly turn: (to: Id) => void;
}) {
  return (
    <TabList
      {...list}
      selectTabOnFocus
      selectedValue={front}
      onTabSelect={(event, { value }) => {
        if (isArrival(event)) shownTab(event)?.focus();
        else turn(value as Id);
      }}
    />
  );
}

const listOf = ({ currentTarget }: SelectTabEvent) => (currentTarget as Element).closest('[role="tablist"]');

const shownTab = (event: SelectTabEvent) =>
  listOf(event)?.querySelector<HTMLElement>('[role="tab"][aria-selected="true"]');

/** Whether the keyboard comes from elsewhere, and from no other tab. */
const isArrival = (event: SelectTabEvent): boolean =>
  event.type === 'focus' && !listOf(event)?.contains((event as React.FocusEvent).relatedTarget);
