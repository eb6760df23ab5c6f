import { memo, type ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { Box, Words } from '@/foundation/kit';
import { colors, fonts, fs } from '@/foundation/theme';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';
import type { PrivateReplyQuote } from './contents';
import { inkOf, nameColour } from './ink';
import { previewOf } from './previews';
import { plainText } from './richText';

/** More than two lines can show. */
const LONGEST = 300;

interface QuoteBoxProps {
  mine: boolean;
  /** Of the bar and of the first line. */
  color: string;
  title: string;
  children?: ReactNode;
}

function QuoteBox({ mine, color, title, children }: QuoteBoxProps) {
  const ink = inkOf(mine);
  return (
    <Box style={[styles.box, { backgroundColor: ink.box }]}>
      <Box style={[styles.bar, { backgroundColor: color }]} />
      <Box style={styles.texts}>
        {!!title && (
          <Words numberOfLines={1} style={[styles.title, { color }]}>
            {title}
          </Words>
        )}
        <Words numberOfLines={2} style={[styles.text, { color: ink.soft }]}>
          {children}
        </Words>
      </Box>
    </Box>
  );
}

export interface QuoteProps {
  /** The message replied to; null while it is not at hand. */
  message: Message | null;
  name: string;
  mine: boolean;
}

export const Quote = memo(function Quote({ message, name, mine }: QuoteProps) {
  const { t, lang } = useI18n();
  const color = mine ? inkOf(true).accent : message ? nameColour(message.sender_id) : colors.muted;
  const preview = message ? previewOf(message, t, lang) : t.messageUnavailable;
  return (
    <QuoteBox mine={mine} color={color} title={message ? name : ''}>
      {message?.kind === 'text' ? plainText(preview.slice(0, LONGEST)) : preview}
    </QuoteBox>
  );
});

/** The group message that a text answers in private. */
export function PrivateQuote({ quote, mine }: { quote: PrivateReplyQuote; mine: boolean }) {
  return (
    <QuoteBox mine={mine} color={inkOf(mine).accent} title={quote.g ? `${quote.n} · ${quote.g}` : quote.n}>
      {quote.t.slice(0, LONGEST)}
    </QuoteBox>
  );
}

const styles = StyleSheet.create({
  box: { flexDirection: 'row', minWidth: 160, borderRadius: 10, marginBottom: 6, overflow: 'hidden' },
  bar: { width: 4 },
  texts: { flexShrink: 1, alignItems: 'flex-start', paddingHorizontal: 9, paddingVertical: 6, gap: 1 },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(13), lineHeight: fs(17) },
  text: { fontFamily: fonts.body, fontSize: fs(13.5), lineHeight: fs(18) },
});
