/** Building blocks of settings screens, besides the rows of the kit. */
import { type ReactNode, useState } from 'react';
import {
  ActivityIndicator,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  RefreshControl,
  ScrollView,
  StyleSheet,
  Text,
  View,
} from 'react-native';
import { Icon, type IconName } from './icons/Icon';
import { Body, Screen, TopBar } from './kit';
import { colors, fonts, fs, radius, space } from './theme';

interface SettingsPageProps {
  title: string;
  /** An action of the user is in progress. */
  busy?: boolean;
  /** For screens where the back button leads to another view of the same screen. */
  onBack?: () => void;
  /** Buttons at the end of the bar. */
  actions?: ReactNode;
  /** The page is only text. It takes the focus itself, so that the keyboard can scroll it. */
  isText?: boolean;
  /** Called when the user pulls the page down. */
  onRefresh?: () => Promise<unknown>;
  /** Called repeatedly while the end of the page is near. */
  onEndReached?: () => void;
  children?: ReactNode;
}

export function SettingsPage(props: SettingsPageProps) {
  const { title, busy, onBack, actions, isText, onRefresh, onEndReached, children } = props;
  const [isRefreshing, setRefreshing] = useState(false);
  const refresh = () => {
    setRefreshing(true);
    onRefresh?.().finally(() => setRefreshing(false));
  };
  const scroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
    if (contentSize.height - contentOffset.y < 2 * layoutMeasurement.height) onEndReached?.();
  };
  return (
    <Screen>
      <View style={styles.column}>
        <TopBar title={title} onBack={onBack}>
          {busy && <ActivityIndicator color={colors.primary} style={styles.busy} />}
          {actions}
        </TopBar>
      </View>
      <ScrollView
        tabIndex={isText ? 0 : undefined}
        contentContainerStyle={[styles.column, styles.page]}
        keyboardShouldPersistTaps="handled"
        onScroll={onEndReached && scroll}
        scrollEventThrottle={100}
        refreshControl={
          onRefresh && <RefreshControl refreshing={isRefreshing} onRefresh={refresh} tintColor={colors.primary} />
        }
      >
        {children}
      </ScrollView>
    </Screen>
  );
}

interface PanelProps {
  icon: IconName;
  /** Describes the current state. */
  title?: string;
  text: string;
  children?: ReactNode;
}

/** The box at the top of a settings screen: its purpose, and its main button. */
export function Panel({ icon, title, text, children }: PanelProps) {
  return (
    <View style={styles.panel}>
      <View style={styles.tile}>
        <Icon name={icon} size={32} color={colors.primary} />
      </View>
      {!!title && (
        <Text role="heading" aria-live="polite" style={styles.title}>
          {title}
        </Text>
      )}
      <Body style={styles.text}>{text}</Body>
      {children && <View style={styles.action}>{children}</View>}
    </View>
  );
}

export function Note({ children }: { children: ReactNode }) {
  return <Body style={styles.note}>{children}</Body>;
}

const styles = StyleSheet.create({
  busy: { marginEnd: space(3) },
  column: { width: '100%', maxWidth: 640, alignSelf: 'center' },
  page: { flexGrow: 1, gap: space(5), padding: space(4) },
  panel: {
    alignItems: 'center',
    gap: space(4),
    padding: space(5),
    borderRadius: radius.xl,
    backgroundColor: colors.surface,
  },
  tile: {
    width: 68,
    height: 68,
    borderRadius: 34,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(18), lineHeight: fs(24), color: colors.ink, textAlign: 'center' },
  text: { textAlign: 'center', color: colors.inkSoft },
  action: { alignSelf: 'stretch', gap: space(3) },
  // The negative margin moves the note to the card that it belongs to.
  note: { fontSize: fs(14), lineHeight: fs(20), marginTop: -space(2), marginHorizontal: space(3) },
});
