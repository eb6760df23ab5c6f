import type { ErrorBoundaryProps } from 'expo-router';
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { logFailure } from '@/foundation/errors';
import { Body, Button, Title } from '@/foundation/ui/kit';
import { colors, space } from '@/foundation/ui/theme';
import { phoneLanguage, stringsFor } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';

/** Replaces the whole app when rendering fails anywhere, so it can't rely on any provider. */
export function ErrorScreen({ error, retry }: ErrorBoundaryProps) {
  const lang = phoneLanguage();
  useEffect(() => logFailure('Drawing', error), [error]);
  return (
    <View style={styles.page}>
      <Title>{smallText(lang, 'errOops')}</Title>
      <Body>{smallText(lang, 'errWrong')}</Body>
      <Button label={`↻ ${stringsFor(lang).retry}`} onPress={retry} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(3),
    padding: space(6),
    backgroundColor: colors.ground,
  },
});
