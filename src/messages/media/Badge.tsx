import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/icons/Icon';
import { colors } from '@/foundation/theme';

/** Lets white signs be read on any picture. */
export const SHADE = 'rgba(34,24,18,0.55)';

interface BadgeProps {
  icon: IconName;
  size?: number;
  children?: ReactNode;
}

/** A round sign in the middle of a picture. */
export function Badge({ icon, size = 52, children }: BadgeProps) {
  return (
    <View style={[styles.badge, { width: size, height: size, borderRadius: size / 2 }]}>
      <Icon name={icon} size={Math.round(size * 0.46)} color={colors.white} strokeWidth={2} />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  badge: { alignItems: 'center', justifyContent: 'center', backgroundColor: SHADE },
});
