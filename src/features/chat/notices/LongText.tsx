import type { ReactNode } from 'react';
import { ScrollView, useWindowDimensions } from 'react-native';

/** Makes a long text scroll: in the largest text size it would push the conversation off a small screen. */
export function LongText({ children }: { children: ReactNode }) {
  const { height } = useWindowDimensions();
  return <ScrollView style={{ flexGrow: 0, maxHeight: 0.35 * height }}>{children}</ScrollView>;
}
