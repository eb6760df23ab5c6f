import { DESKTOP_MIN_WIDTH } from '@/foundation/ui/wideLayout';

const sheet = document.createElement('style');
sheet.textContent = `:root{--marking:none}
@media (min-width:${DESKTOP_MIN_WIDTH}px) and (hover:hover) and (pointer:fine){:root{--marking:text}}`;
document.head.append(sheet);

/** A mouse can mark them on a wide window; on a narrow one that would end the pull to reply. */
export const MARKING = 'var(--marking)' as 'none';
