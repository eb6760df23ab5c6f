import { createContext, useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../icons/Icon';
import { colors, isDark } from '../theme';
import { Tap } from './Tap';

/** True around screens that stand beside their own menu, where a back button would lead nowhere. */
export const HideBackContext = createContext(false);

interface IconButtonProps {
  icon: IconName;
  /** Text for the screen reader. */
  label: string;
  onPress?: () => void;
  color?: string;
}

/** A button with only an icon, for back, close, menus and toolbars. */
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
      {/* At the usual line width, three dots are too faint. */}
      <Icon name={icon} size={22} color={color} strokeWidth={icon === 'more' ? 2.8 : undefined} />
    </Tap>
  );
}

const styles = StyleSheet.create({
  gap: { width: 8 },
  button: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  // Translucent, because the button may stand on a bar, a photo or a call.
  pressed: { backgroundColor: isDark ? 'rgba(245,236,227,0.14)' : 'rgba(74,58,49,0.12)' },
});
