import { DESKTOP_MIN_WIDTH } from '@/foundation/ui/wideLayout';

const sheet = document.createElement('style');
sheet.textContent = `:root{--marking:none}
@media (min-width:${DESKTOP_MIN_WIDTH}px) and (hover:hover) and (pointer:fine){:root{--marking:text}}`;
document.head.append(sheet);

/** A mouse can select text in a wide window. In a narrow one, selecting would interrupt the swipe to reply. */
export const TEXT_SELECTION = 'var(--marking)' as 'none';
