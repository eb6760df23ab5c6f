import { router } from 'expo-router';

type Field = HTMLInputElement | HTMLTextAreaElement;

const typedInto = new Set<Field>();
document.addEventListener('input', ({ target }) => {
  if (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) typedInto.add(target);
});

/** Whether a visible field contains typed text. */
function hasTyped(): boolean {
  for (const field of typedInto) if (!field.isConnected) typedInto.delete(field);
  return [...typedInto].some((field) => field.value && field.offsetParent);
}

/**
 * The action of the Escape key when no window is open. Goes back, or just leaves the field if typed text would get
 * lost.
 */
export function stepBack(): void {
  if (hasTyped()) (document.activeElement as HTMLElement | null)?.blur();
  else if (router.canDismiss()) router.back();
}
