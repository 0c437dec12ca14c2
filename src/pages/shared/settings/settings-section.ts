// A section of the Settings page, as the room gives it whose settings these are.
import type { ComponentType } from 'react';

/** Joined with the others in `workbench/settings/sections.ts`. Most bodies are a `FormPane`. */
export interface SettingsSection {
  readonly id: string;
  readonly title: string;
  readonly icon: string;
  readonly body: ComponentType;
  /** It is there only where the person can have an account with a service. */
  readonly needsAccountService?: true;
}
