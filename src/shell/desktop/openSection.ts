import { router } from 'expo-router';
import type { SectionKey } from './sections';

/** What lies above the tabs closes. */
export function openSection(section: SectionKey): void {
  if (router.canDismiss()) router.dismissTo(`/${section}`);
  else router.navigate(`/${section}`);
}
