// The Settings page: it stands in the window in the place of a document, with a section for each room.
import { Button, Tab, TabList } from '@fluentui/react-components';
import { useEffect, useRef, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { settingsSections } from './sections.ts';
import { shownSection } from './shown-section.ts';

export default function SettingsPage() {
  const workbench = useWorkbench();
  const chosen = useStore(shownSection);
  // Sections that need the account service stay hidden until the answer comes, and also if the
  // request fails, which is only logged.
  const [hasService, setHasService] = useState(false);
  useEffect(() => {
    void kestro().request(IPC.hasAccountService, undefined).then(setHasService, console.error);
  }, []);
  const sections = settingsSections.filter(section => hasService || !section.needsAccountService);
  // The chosen section may be hidden for now. The first one then shows, but the store keeps the
  // choice, so it comes up once the service is known to be there.
  const shown = sections.find(({ id }) => id === chosen) ?? sections[0]!;
  const Body = shown.body;
  const list = useRef<HTMLDivElement>(null);
  // Once, when the page opens: the keyboard starts on the selected section. Later choices don't
  // move it.
  useEffect(() => list.current?.querySelector<HTMLElement>('[aria-selected="true"]')?.focus(), []);
  useEffect(() => {
    const leave = ({ key, defaultPrevented }: KeyboardEvent) => {
      // An Escape that something within the page has already used, and marked so, doesn't leave
      // the settings too.
      if (key === 'Escape' && !defaultPrevented) workbench.leaveSettings();
    };
    // On the window, which the event reaches after the elements of the page, so their handlers
    // come first.
    addEventListener('keydown', leave);
    return () => removeEventListener('keydown', leave);
  }, [workbench]);
  return (
    <main className="settings" data-region aria-label={tr('Settings')}>
      <div className="settings-sheet">
        <header>
          <h1>{tr('Settings')}</h1>
          <Button
            icon={<Icon name="Dismiss" />}
            appearance="subtle"
            onClick={() => workbench.leaveSettings()}
          >
            {tr('Close')}
          </Button>
        </header>
        <TabList
          vertical
          ref={list}
          selectedValue={shown.id}
          onTabSelect={(_, { value }) => shownSection.set(String(value))}
        >
          {sections.map(({ id, title, icon }) => (
            <Tab key={id} value={id} icon={<Icon name={icon} />}>
              {title}
            </Tab>
          ))}
        </TabList>
        <section aria-label={shown.title}>
          <h2>{shown.title}</h2>
          <Body />
        </section>
      </div>
    </main>
  );
}
