// Settings ▸ Models: the ways to the makers of models, and which models chats offer.
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { effortNames } from '#pages/chat/effort-names.ts';
import type { FormField, FormGroup, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { FormPane } from '#pages/shared/dialogs/forms/form-pane.tsx';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import {
  type Effort,
  FALLBACK_EFFORT,
  type Loadout,
  MODEL_CATALOGUE,
  MODEL_EFFORTS,
  MOST_OFFERED,
} from '#shared/agent/models.ts';
import type { ModelSettings } from '#shared/channels/agent/models.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { ProviderCard } from './provider-card.tsx';

/**
 * Shows the providers and a form for the models that chats offer. The settings go one way:
 * groupsOf turns them into fields, changeOf turns a changed field into a change, and the request
 * sends it off. The page takes up the result when the event brings new settings. The order of the
 * offered models carries meaning, as the first is the default.
 */
export const modelsSection: SettingsSection = {
  id: 'models',
  title: tr('Models'),
  icon: 'Bot',
  body: Models,
};

function Models() {
  const [settings, setSettings] = useState<ModelSettings>();
  useEffect(() => {
    void kestro().request(IPC.modelSettings, undefined).then(setSettings, console.error);
    // What `on` gives back ends the listening, and React calls it when the page goes away.
    return kestro().on(IPC.modelSettingsChanged, setSettings);
  }, []);
  if (!settings) return null;
  // The answer isn't used; a failure goes to the console only.
  const take = (values: FormValues) =>
    void kestro().request(IPC.changeModelSettings, changeOf(settings, values)).catch(console.error);
  return (
    <div className="chat-connect">
      {settings.providers
        .filter(({ provider }) => provider !== 'kestro')
        .map(status => (
          <ProviderCard key={status.provider} status={status} />
        ))}
      <FormPane groups={groupsOf(settings)} take={take} />
    </div>
  );
}

/** Those of makers that the person could connect here. */
export const offeredModels = ({ providers }: ModelSettings) =>
  MODEL_CATALOGUE.filter(model => providers.some(({ provider }) => provider === model.provider));

/**
 * Each place in the loadout becomes two fields, “model 0” and “effort 0” and so on, and changeOf
 * takes these ids apart again. The first place has no empty choice, so one model always remains
 * there to begin with.
 */
function groupsOf(settings: ModelSettings): readonly FormGroup[] {
  const { loadout, maxConcurrent, usesVendorAgents } = settings;
  const choices = offeredModels(settings).map(({ id, name }) => ({ value: id, label: name }));
  const efforts = effortNames();
  const rows = Array.from({ length: MOST_OFFERED }, (_, at): readonly FormField[] => {
    const model = loadout.models[at];
    return [
      {
        id: `model ${at}`,
        label: at === 0 ? tr('New chats begin with') : tr('Or'),
        kind: 'choice',
        value: model?.id ?? '',
        choices: at === 0 ? choices : [{ value: '', label: '—' }, ...choices],
      },
      {
        id: `effort ${at}`,
        label: tr('Effort'),
        kind: 'choice',
        value: model?.effort ?? FALLBACK_EFFORT,
        choices: MODEL_EFFORTS.map(effort => ({ value: effort, label: efforts[effort] })),
      },
    ];
  });
  // The places in use and one empty place to add another. With two models, three rows are shown;
  // `rows` itself ends at MOST_OFFERED, so a full list gets no further one.
  return [
    { label: tr('Models That Chats Offer'), fields: rows.slice(0, loadout.models.length + 1).flat() },
    {
      label: tr('Work'),
      fields: [
        {
          id: 'maxConcurrent',
          label: tr('Chats that work at once'),
          kind: 'number',
          value: maxConcurrent,
          least: 1,
          most: 8,
        },
        {
          id: 'usesVendorAgents',
          label: tr('Run models in the agent of their maker where it is installed'),
          kind: 'switch',
          value: usesVendorAgents,
        },
      ],
    },
  ];
}

/**
 * The parts of the model settings that this form can change.
 */
type Change = Partial<Pick<ModelSettings, 'loadout' | 'usesVendorAgents' | 'maxConcurrent'>>;

/**
 * Reads only the first entry, so it counts on getting one changed field at a time.
 */
function changeOf({ loadout }: ModelSettings, values: FormValues): Change {
  const [[id = '', value] = []] = Object.entries(values);
  // “effort 2” gives the part “effort” and the place 2. An id without a blank, such as
  // “maxConcurrent”, has no place, and its values are passed on as they are.
  const [part, place] = id.split(' ');
  return place === undefined
    ? (values as Change)
    : { loadout: changed(loadout, part!, Number(place), String(value)) };
}

/** The one that new chats begin with stands first, so that there is nothing else to choose. */
function changed({ models, ...others }: Loadout, part: string, at: number, value: string): Loadout {
  // A copy, with room for gaps while places are changed. The loadout in the page's state isn't
  // touched.
  const rows: (Loadout['models'][number] | undefined)[] = [...models];
  // A newly picked model takes over the effort of its row; an empty row gives the fallback.
  const { id, effort = FALLBACK_EFFORT } = models[at] ?? {};
  // An effort set in an empty row has no model to belong to, so the row stays empty.
  if (part === 'effort') rows[at] = id === undefined ? undefined : { id, effort: value as Effort };
  else {
    // A model that stands elsewhere changes places with this one.
    const other = models.findIndex(model => model.id === value);
    // With A and B offered, picking B in the first place gives B, A. Picking A in the empty third
    // place leaves a gap in the first, and the result is B, A as well. No model is listed twice.
    if (other >= 0 && other !== at) rows[other] = models[at];
    rows[at] = value ? { id: value, effort } : undefined;
  }
  // Closes the gaps, so later models move up. The first that is left becomes the default, which
  // relies on at least one being there.
  const kept = rows.filter(row => row !== undefined);
  return { ...others, models: kept, defaultModel: kept[0]!.id };
}
