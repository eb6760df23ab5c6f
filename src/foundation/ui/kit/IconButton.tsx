import { createContext, useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../icons/Icon';
import { colors, isDark } from '../theme';
import { Tap } from './Tap';

/** True around screens that stand beside their own menu, where an arrow back would lead nowhere. */
export const HideBackContext = createContext(false);

interface IconButtonProps {
  icon: IconName;
  /** What the screen reader says. */
  label: string;
  onPress?: () => void;
  color?: string;
}

/** A button that is only an icon: back, close, menus and toolbars. */
export function IconButton({ icon, label, onPress, color = colors.inkSoft }: IconButtonProps) {
  const hideBack = useContext(HideBackContext);
  if (hideBack && icon === 'back') return <View style={styles.gap} />;
  return (
    <Tap
      role="button"
      aria-label={label}
      hitSlop={4}
      onPress={() => onPress?.()}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      {/* Three dots of the usual line are too faint to be found at once. */}
      <Icon name={icon} size={22} color={color} strokeWidth={icon === 'more' ? 2.8 : undefined} />
    </Tap>
  );
}

const styles = StyleSheet.create({
  gap: { width: 8 },
  button: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  // Sees through to whatever the button stands on: a bar, a photo or a call.
  pressed: { backgroundColor: isDark ? 'rgba(245,236,227,0.14)' : 'rgba(74,58,49,0.12)' },
});
