import { useDesktop } from './wideLayout';

const asHighAsItsFields = { flexGrow: 0, flexBasis: 'auto' } as const;

/**
 * Style for the scrolling part of a form whose button stands below it. On a phone the button stays at the bottom,
 * near the thumb. In a wide window it follows right after the last field.
 */
export const useFormScroll = () => (useDesktop() ? asHighAsItsFields : undefined);
