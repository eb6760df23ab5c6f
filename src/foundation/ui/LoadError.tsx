import { StyleSheet, View } from 'react-native';
import { useI18n } from '@/i18n/engine';
import { Body, Button } from './kit';
import { colors } from './theme';

interface LoadErrorProps {
  /** Set if more is known than that loading failed. */
  text?: string;
  onRetry: () => void;
}

/** Replaces content that failed to load, because an empty list would suggest that there is nothing. */
export function LoadError({ text, onRetry }: LoadErrorProps) {
  const { t } = useI18n();
  return (
    <View>
      <Body style={styles.text}>{text ?? t.loadError}</Body>
      <Button variant="ghost" label={t.retry} onPress={onRetry} />
    </View>
  );
}

const styles = StyleSheet.create({
  text: { textAlign: 'center', color: colors.inkSoft },
});
