import type { ReactNode } from 'react';
import { Modal, StyleSheet, View, type ViewStyle } from 'react-native';

interface AppCoverProps {
  style: ViewStyle;
  children: ReactNode;
}

/** Covers the app with all its open windows. Neither the keyboard nor a screen reader reaches what lies below. */
export function AppCover({ style, children }: AppCoverProps) {
  return (
    <>
      {/* The modal opens a moment after the screens below it are drawn. This view hides them until then. */}
      <View style={[style, StyleSheet.absoluteFill]} />
      {/* Only a modal can cover the modals that are already open. */}
      <Modal statusBarTranslucent navigationBarTranslucent animationType="none" onRequestClose={() => {}}>
        <View aria-modal style={style}>
          {children}
        </View>
      </Modal>
    </>
  );
}
