import type { ReactNode } from 'react';
import { ScrollView, useWindowDimensions } from 'react-native';

/** Scrolls what would push the conversation off a small screen in the largest text size. */
export function LongText({ children }: { children: ReactNode }) {
  const { height } = useWindowDimensions();
  return <ScrollView style={{ flexGrow: 0, maxHeight: 0.35 * height }}>{children}</ScrollView>;
}
