/** The browser shrinks the page for a keyboard by itself. */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { KeyboardRoomProps } from './keyboard';

export const KeyboardProvider = ({ children }: { children: ReactNode }) => children;

export const KeyboardRoom = (props: KeyboardRoomProps) => <View {...props} />;

export const KeyboardPlace = ({ children }: { children?: ReactNode }) => children;

export const KeyboardGap = () => null;
