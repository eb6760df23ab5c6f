/** Components for the pages of the desk. Sellers use them with a mouse, so the controls are smaller than on phones. */
import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { SearchField, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';

export const PAGE: ViewStyle = {
  width: '100%',
  maxWidth: 1180,
  alignSelf: 'center',
  paddingHorizontal: space(6),
};

interface HeadProps {
  title: string;
  sub?: string;
  children?: ReactNode;
}

export const Head = ({ title, sub, children }: HeadProps) => (
  <View style={styles.head}>
    <View style={styles.titles}>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      {!!sub && <Text style={styles.sub}>{sub}</Text>}
    </View>
    {children}
  </View>
);

interface DeskButtonProps {
  label: string;
  icon?: IconName;
  onPress: () => void;
  look?: 'main' | 'danger' | 'plain';
  disabled?: boolean;
}

export function DeskButton({ label, icon, onPress, look = 'plain', disabled }: DeskButtonProps) {
  const color = look === 'main' ? colors.white : look === 'danger' ? colors.danger : colors.inkSoft;
  return (
    <Tap
      role="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={(state) => [
        styles.button,
        look === 'main' ? styles.main : isPressedOrHovered(state) && styles.pointed,
        look === 'main' && isPressedOrHovered(state) && styles.mainPointed,
        disabled && styles.off,
      ]}
    >
      {icon && <Icon name={icon} size={17} color={color} strokeWidth={2} />}
      <Text style={[styles.label, { color }]}>{label}</Text>
    </Tap>
  );
}

/** Browsers also report `hovered`, which the type does not contain. */
export const isPressedOrHovered = (state: { pressed: boolean }): boolean =>
  state.pressed || !!(state as { hovered?: boolean }).hovered;

interface Choice<Value> {
  value: Value;
  label: string;
}

interface ChoicesProps<Value> {
  label: string;
  /** "tablist" switches the content of the page, "radiogroup" filters it. */
  role: 'tablist' | 'radiogroup';
  choices: readonly Choice<Value>[];
  chosen: Value;
  onChoose: (value: Value) => void;
}

export const Choices = <Value extends string | number>(props: ChoicesProps<Value>) => (
  <View role={props.role} aria-label={props.label} style={styles.choices}>
    {props.choices.map(({ value, label }) => {
      const isChosen = value === props.chosen;
      return (
        <Tap
          key={value}
          role={props.role === 'tablist' ? 'tab' : 'radio'}
          {...(props.role === 'tablist' ? { 'aria-selected': isChosen } : { 'aria-checked': isChosen })}
          onPress={() => props.onChoose(value)}
          style={(state) => [styles.choice, isChosen ? styles.chosen : isPressedOrHovered(state) && styles.pointed]}
        >
          <Text style={[styles.label, isChosen && styles.chosenLabel]}>{label}</Text>
        </Tap>
      );
    })}
  </View>
);

export const DeskSearch = (props: { label: string; value: string; onChange: (text: string) => void }) => (
  <View style={styles.search}>
    <SearchField {...props} />
  </View>
);

interface StateProps {
  failed: boolean;
  error: string;
  retry: string;
  onRetry: () => void;
}

/** Takes the place of a table that is loading or failed to load. */
export const Waiting = ({ failed, error, retry, onRetry }: StateProps) => (
  <View style={styles.waiting}>
    {failed ? (
      <>
        <Text style={styles.none}>{error}</Text>
        <DeskButton label={retry} onPress={onRetry} />
      </>
    ) : (
      <ActivityIndicator color={colors.primary} />
    )}
  </View>
);

export const Nothing = ({ text }: { text: string }) => (
  <View style={styles.waiting}>
    <Text style={styles.none}>{text}</Text>
  </View>
);

export const Status = ({ text, isOpen }: { text: string; isOpen: boolean }) => (
  <View style={[styles.status, isOpen && styles.open]}>
    <Text numberOfLines={1} style={[styles.statusText, isOpen && styles.openText]}>
      {text}
    </Text>
  </View>
);

export const table = StyleSheet.create({
  panel: {
    flex: 1,
    overflow: 'hidden',
    borderRadius: radius.md,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    paddingHorizontal: space(4),
    borderBottomWidth: 1,
    borderColor: colors.lineSoft,
    outlineOffset: -2,
  },
  headRow: { minHeight: 40, borderColor: colors.line, backgroundColor: colors.ground },
  headCell: { fontFamily: fonts.bodyBold, fontSize: fs(12.5), color: colors.muted },
  cell: { fontFamily: fonts.bodyMedium, fontSize: fs(14), color: colors.inkSoft },
  strong: { fontFamily: fonts.bodyBold, color: colors.ink },
  atEnd: { textAlign: 'right' },
  pointed: { backgroundColor: colors.ground },
  field: {
    minHeight: 38,
    paddingHorizontal: space(2.5),
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.line,
    fontFamily: fonts.bodySemi,
    fontSize: fs(14.5),
    color: colors.ink,
    backgroundColor: colors.surface,
  },
  foot: { minHeight: 40, paddingVertical: space(2.5), fontFamily: fonts.body, fontSize: fs(13.5), color: colors.muted },
});

const styles = StyleSheet.create({
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space(2.5), paddingVertical: space(5) },
  titles: { flex: 1, minWidth: 260, alignItems: 'flex-start', gap: space(1) },
  title: { fontFamily: fonts.display, fontSize: fs(26), letterSpacing: -0.4, color: colors.ink },
  sub: { maxWidth: 640, fontFamily: fonts.body, fontSize: fs(14.5), lineHeight: fs(20), color: colors.muted },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(2),
    minHeight: 38,
    paddingHorizontal: space(3.5),
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  main: { borderColor: colors.primary, backgroundColor: colors.primary },
  mainPointed: { opacity: 0.9 },
  pointed: { backgroundColor: colors.lineSoft },
  off: { opacity: 0.45 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.inkSoft },
  choices: { flexDirection: 'row', flexWrap: 'wrap', flexShrink: 1, gap: 6 },
  choice: {
    minHeight: 34,
    justifyContent: 'center',
    paddingHorizontal: space(3.5),
    borderRadius: radius.pill,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  chosen: { borderColor: colors.primary, backgroundColor: colors.tint },
  chosenLabel: { fontFamily: fonts.bodyBold, color: colors.primary },
  // Cancels the margins that the search field has for phone screens.
  search: { flex: 1, minWidth: 260, marginHorizontal: -space(4) },
  waiting: { alignItems: 'center', gap: space(4), padding: space(12) },
  none: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21), color: colors.muted, textAlign: 'center' },
  status: {
    paddingHorizontal: space(2.5),
    paddingVertical: 3,
    borderRadius: radius.pill,
    backgroundColor: colors.lineSoft,
  },
  open: { backgroundColor: colors.tint },
  statusText: { fontFamily: fonts.bodySemi, fontSize: fs(12.5), color: colors.muted },
  openText: { color: colors.primary },
});
