import { router } from 'expo-router';
import type { SectionKey } from './sections';

/** Opens a section of the sidebar and closes the screens above the tabs. */
export function openSection(section: SectionKey): void {
  if (router.canDismiss()) router.dismissTo(`/${section}`);
  else router.navigate(`/${section}`);
}
