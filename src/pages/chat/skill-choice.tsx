// The skills that a message can call, offered while the person writes a slash and the beginning of a name.
import { type KeyboardEvent, useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { SkillInfo } from '#shared/agent/skills.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { calledAt, matchingSkills, withCall } from './called-skill.ts';
import { skillPurpose } from './skill-purpose.ts';

export interface SkillChoice {
  readonly skills: readonly SkillInfo[];
  readonly marked: number;
  /** True when the key was meant for the list. */
  press(event: KeyboardEvent): boolean;
  choose(skill: SkillInfo): void;
}

/** `caret` is where the person writes in the draft. */
export function useSkillChoice(
  draft: string,
  caret: number,
  workspaceId: string | undefined,
  write: (draft: string, caret: number) => void,
): SkillChoice {
  const called = calledAt(draft, caret);
  const [all, setAll] = useState<readonly SkillInfo[]>([]);
  const [marked, setMarked] = useState(0);
  const [left, setLeft] = useState<number>();
  const isCalled = called !== undefined;
  useEffect(() => {
    setMarked(0);
    if (!isCalled) setLeft(undefined);
    else
      void kestro()
        .request(IPC.listSkills, workspaceId === undefined ? {} : { workspaceId })
        .then(setAll, console.error);
  }, [isCalled, workspaceId]);
  const skills = called && left !== called.from ? matchingSkills(all, called.typed) : [];
  const at = Math.min(marked, Math.max(0, skills.length - 1));
  const choose = ({ name }: SkillInfo) => {
    const next = withCall(draft, called!, name);
    write(next.draft, next.caret);
  };
  return {
    skills,
    marked: at,
    choose,
    press({ key, nativeEvent }) {
      if (skills.length === 0 || nativeEvent.isComposing) return false;
      if (key === 'ArrowDown' || key === 'ArrowUp')
        setMarked((at + (key === 'ArrowDown' ? 1 : skills.length - 1)) % skills.length);
      else if (key === 'Enter' || key === 'Tab') choose(skills[at]!);
      else if (key === 'Escape') setLeft(called!.from);
      else return false;
      return true;
    },
  };
}

export function SkillList({ choice: { skills, marked, choose } }: { readonly choice: SkillChoice }) {
  if (skills.length === 0) return null;
  return (
    <div className="chat-skills" role="listbox" aria-label={tr('Skills')}>
      {skills.map((skill, at) => (
        <button
          key={skill.name}
          type="button"
          role="option"
          tabIndex={-1}
          aria-selected={at === marked}
          onMouseDown={event => event.preventDefault()}
          onClick={() => choose(skill)}
        >
          <strong>/{skill.name}</strong> <small>{skillPurpose(skill)}</small>
        </button>
      ))}
    </div>
  );
}
