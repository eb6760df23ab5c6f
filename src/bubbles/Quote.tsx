import { memo, type ReactNode } from 'react';
import { StyleSheet, type ViewStyle } from 'react-native';
import { plainText } from '@/foundation/text/richText';
import { Box, Words } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { variants } from '@/foundation/ui/variants';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';
import type { PrivateReplyQuote } from './contents';
import { inkOf, nameColour } from './ink';
import { OPEN_LOCK, previewOf } from './previews';

/** Two lines never show more characters than this. */
const LONGEST = 300;

interface QuoteBoxProps {
  mine: boolean;
  /** Colour of the bar and the first line. */
  color: string;
  title: string;
  children?: ReactNode;
}

function QuoteBox({ mine, color, title, children }: QuoteBoxProps) {
  return (
    <Box style={boxOf(mine)}>
      <Box style={barOf(color)} />
      <Box style={styles.texts}>
        {!!title && (
          <Words numberOfLines={1} style={titleOf(color)}>
            {title}
          </Words>
        )}
        <Words numberOfLines={2} style={textOf(mine)}>
          {children}
        </Words>
      </Box>
    </Box>
  );
}

interface QuoteProps {
  /** The quoted message; null if it isn't loaded. */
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
      {message?.exposed && OPEN_LOCK}
      {message?.kind === 'text' ? plainText(preview.slice(0, LONGEST)) : preview}
    </QuoteBox>
  );
});

/** Quotes the group message or the status that a text replies to. */
export function PrivateQuote({ quote, mine }: { quote: PrivateReplyQuote; mine: boolean }) {
  return (
    <QuoteBox mine={mine} color={inkOf(mine).accent} title={quote.g ? `${quote.n} · ${quote.g}` : quote.n}>
      {quote.t.slice(0, LONGEST)}
    </QuoteBox>
  );
}

const styles = StyleSheet.create({
  texts: { flexShrink: 1, alignItems: 'flex-start', paddingHorizontal: 9, paddingVertical: 6, gap: 1 },
});

const boxOf = variants(
  (own: boolean): ViewStyle => ({
    flexDirection: 'row',
    minWidth: 160,
    borderRadius: 10,
    marginBottom: 6,
    overflow: 'hidden',
    backgroundColor: inkOf(own).box,
  }),
);
const barOf = variants((backgroundColor: string) => ({ width: 4, backgroundColor }));
const titleOf = variants((color: string) => ({
  fontFamily: fonts.bodyBold,
  fontSize: fs(13),
  lineHeight: fs(17),
  color,
}));
const textOf = variants((own: boolean) => ({
  fontFamily: fonts.body,
  fontSize: fs(13.5),
  lineHeight: fs(18),
  color: inkOf(own).soft,
}));
