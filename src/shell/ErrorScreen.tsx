import type { ErrorBoundaryProps } from 'expo-router';
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { logFailure } from '@/foundation/errors';
import { Body, Button, Title } from '@/foundation/ui/kit';
import { colors, space } from '@/foundation/ui/theme';
import { phoneLanguage, stringsFor } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';

/** Takes the place of the whole app when drawing fails anywhere, so nothing around it can be relied on. */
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
