/** Converts badge rules to editable texts and back. Rules that the form doesn't show are kept unchanged. */
import { latinDigits } from '@/foundation/text/digits';
import type { BadgeRules } from './badgeService';

export type RuleGroup = keyof BadgeRules;
export interface RuleForm {
  enabled: boolean;
  texts: Record<string, string>;
}

export function toForm({ enabled, ...rules }: BadgeRules[RuleGroup]): RuleForm {
  return { enabled, texts: Object.fromEntries(Object.entries(rules).map(([key, value]) => [key, String(value)])) };
}

export const onlyNumber = (typed: string): string => latinDigits(typed).replace(/[^\d.]/g, '');

/** Null when one of the texts is not a number. */
export function fromForm({ enabled, texts }: RuleForm): BadgeRules[RuleGroup] | null {
  const rules: BadgeRules[RuleGroup] = { enabled };
  for (const [key, text] of Object.entries(texts)) {
    if (!/^\s*(\d+\.?\d*|\.\d+)\s*$/.test(text)) return null;
    rules[key] = Number(text);
  }
  return rules;
}
