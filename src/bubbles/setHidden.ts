import type { View } from 'react-native';

/** Hides or shows a view without a React render. The view keeps its place in the layout. */
export const setHidden = (view: View, hidden: boolean): void => view.setNativeProps({ opacity: hidden ? 0 : 1 });
