import { useDesktop } from './wideLayout';

const asHighAsItsFields = { flexGrow: 0, flexBasis: 'auto' } as const;

/**
 * For the scrolling part of a form whose button stands below it: at the foot of a phone, where the thumb is, but right under
 * the last field on a wide window.
 */
export const useFormScroll = () => (useDesktop() ? asHighAsItsFields : undefined);
