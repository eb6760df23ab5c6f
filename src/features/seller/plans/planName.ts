import type { PlanName } from '@/features/shop';
import type { Dictionary } from '@/i18n/en';

export function planName(plan: PlanName, t: Dictionary): string {
  switch (plan) {
    case 'pro':
      return t.planPro;
    case 'enterprise':
      return t.planEnterprise;
    default:
      return t.planFree;
  }
}
