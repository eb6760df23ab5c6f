import { memo } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { StoredPhoto } from '@/features/people';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Box } from '@/foundation/ui/kit';
import { colors } from '@/foundation/ui/theme';

interface ProductPhotoProps {
  /** Storage path of the photo. */
  path?: string | null;
  style?: StyleProp<ViewStyle>;
  /** Screen reader label. Without one, screen readers skip the photo, because the product's name is next to it. */
  label?: string;
}

const nothing = <Icon name="image" size={28} color={colors.muted} />;

export const ProductPhoto = memo(function ProductPhoto({ path, style, label }: ProductPhotoProps) {
  return (
    <Box {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })} style={[styles.box, style]}>
      {path ? <StoredPhoto key={path} path={path} fallback={nothing} /> : nothing}
    </Box>
  );
});

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden', backgroundColor: colors.lineSoft },
});
