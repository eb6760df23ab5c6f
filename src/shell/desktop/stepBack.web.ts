import { router } from 'expo-router';

type Field = HTMLInputElement | HTMLTextAreaElement;

const typedInto = new Set<Field>();
document.addEventListener('input', ({ target }) => {
  if (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) typedInto.add(target);
});

/** Fields of the screen in sight that hold what somebody typed. */
function hasTyped(): boolean {
  for (const field of typedInto) if (!field.isConnected) typedInto.delete(field);
  return [...typedInto].some((field) => field.value && field.offsetParent);
}

/** The escape key when no window is open: leaves the text field, then the screen, unless typed text would be lost. */
export function stepBack(): void {
  if (hasTyped()) (document.activeElement as HTMLElement | null)?.blur();
  else if (router.canDismiss()) router.back();
}
