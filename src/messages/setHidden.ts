import type { View } from 'react-native';

/** Takes a view out of sight, or back, without drawing it anew; it keeps its place. */
export const setHidden = (view: View, hidden: boolean): void => view.setNativeProps({ opacity: hidden ? 0 : 1 });
