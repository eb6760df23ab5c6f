import { StyleSheet, Text } from 'react-native';
import { serverNow } from '@/foundation/backend/backend';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { useExtras } from '@/session/extras';
import { type AutoReplyConfig, openState, openText } from './openingHours';

/**
 * Shows whether a shop is open now. Renders nothing without valid opening hours, or if the user has turned this off.
 */
export function OpenLine({ hours }: { hours: AutoReplyConfig | null | undefined }) {
  const { lang } = useI18n();
  const state = useExtras().on('shopHours') ? openState(hours, serverNow()) : null;
  if (!state) return null;
  return (
    <Text style={[styles.line, { color: state.open ? colors.forest : colors.danger }]}>
      {`● ${openText(state, (key) => smallText(lang, key), lang)}`}
    </Text>
  );
}

const styles = StyleSheet.create({ line: { fontFamily: fonts.bodySemi, fontSize: fs(15), lineHeight: fs(21) } });
