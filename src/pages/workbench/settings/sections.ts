// All sections of the Settings page, in their order: one record each.
import { accountSection } from '#pages/chat/settings/account-section.tsx';
import { automationsSection } from '#pages/chat/settings/automations-section.tsx';
import { modelsSection } from '#pages/chat/settings/models-section.tsx';
import { serversSection } from '#pages/chat/settings/servers-section.tsx';
import { skillsSection } from '#pages/chat/settings/skills-section.tsx';
import { supportSection } from '#pages/chat/settings/support-section.tsx';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import { generalSection } from './general.tsx';

/**
 * The page lists them in this order and falls back to the first one that it may show. The general
 * section doesn't ask for the account service, so there is one to show even without that service.
 */
export const settingsSections: readonly SettingsSection[] = [
  generalSection,
  modelsSection,
  serversSection,
  skillsSection,
  automationsSection,
  accountSection,
  supportSection,
];
