/** Shows a call in its screen. On phones the system itself shrinks the app to a small picture during a call. */
import { FrontScreen } from '@/foundation/ui/AppWindow';
import type { CallPlaceProps } from './callPlace';

export const CallPlace = ({ isFocused, render }: CallPlaceProps) => (
  <FrontScreen isShown={isFocused}>{render({ isFocused, isSmall: false, close() {} })}</FrontScreen>
);

export const CallHost = () => null;

export const reopenCall = (_conv: string): boolean => false;
