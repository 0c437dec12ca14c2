// All sections of the Settings page, in their order: one record each.
import { automationsSection } from '#pages/chat/settings/automations-section.tsx';
import { modelsSection } from '#pages/chat/settings/models-section.tsx';
import { serversSection } from '#pages/chat/settings/servers-section.tsx';
import { skillsSection } from '#pages/chat/settings/skills-section.tsx';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import { generalSection } from './general.tsx';

export const settingsSections: readonly SettingsSection[] = [
  generalSection,
  modelsSection,
  serversSection,
  skillsSection,
  automationsSection,
];
