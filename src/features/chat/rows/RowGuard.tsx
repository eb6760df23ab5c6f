import { Component, type ReactNode } from 'react';
import { type BubbleProps, MessageBubble } from '@/bubbles/Bubble';
import { previewOf } from '@/bubbles/previews';
import { useI18n } from '@/i18n/engine';

interface RowGuardProps {
  bubble: BubbleProps;
  children: ReactNode;
}

/**
 * The error boundary of one message. If rendering fails, the row only shows the kind of message, and the user can still
 * delete it. Without this the whole app would crash.
 */
export class RowGuard extends Component<RowGuardProps, { isBroken: boolean }> {
  override state = { isBroken: false };

  static getDerivedStateFromError = () => ({ isBroken: true });

  override componentDidUpdate({ bubble }: RowGuardProps): void {
    if (this.state.isBroken && bubble.message !== this.props.bubble.message) this.setState({ isBroken: false });
  }

  override render(): ReactNode {
    return this.state.isBroken ? <KindAlone {...this.props.bubble} /> : this.props.children;
  }
}

function KindAlone({ message, onLongPress, ...bubble }: BubbleProps) {
  const { t } = useI18n();
  const body = previewOf({ kind: message.kind }, t) || t.messageUnavailable;
  return (
    <MessageBubble
      {...bubble}
      message={{ ...message, kind: 'text', body, meta: {}, reply_to: null }}
      onLongPress={() => onLongPress(message)}
      // These callbacks would receive the replacement instead of the real message.
      onRetry={undefined}
      onSwipeReply={undefined}
    />
  );
}
