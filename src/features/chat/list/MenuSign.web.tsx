import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { Icon } from '@/foundation/ui/icons/Icon';
import { colors } from '@/foundation/ui/theme';
import { hasMouseAndRoom } from '@/foundation/ui/wideLayout';
import { useI18n } from '@/i18n/engine';

interface Pointed {
  bubble: Element;
  isOwn: boolean;
}

/**
 * The menu button beside the message under the mouse. One button serves the whole list. A portal puts it into the
 * bubble, so that it scrolls with the bubble and no row rerenders.
 */
export function MenuSign() {
  const { t } = useI18n();
  const own = useRef<HTMLSpanElement>(null);
  const [pointed, setPointed] = useState<Pointed | null>(null);
  useEffect(() => {
    const list = own.current!.parentElement!;
    const point = ({ pointerType, target }: PointerEvent) => {
      const bubble =
        pointerType === 'mouse' &&
        hasMouseAndRoom() &&
        (target as Element).closest('[role=group]')?.querySelector('.row-tap');
      setPointed((before) => {
        if (!bubble) return null;
        return before?.bubble === bubble
          ? before
          : { bubble, isOwn: getComputedStyle(bubble).alignSelf === 'flex-end' };
      });
    };
    const leave = () => setPointed(null);
    list.addEventListener('pointerover', point);
    list.addEventListener('pointerleave', leave);
    return () => {
      list.removeEventListener('pointerover', point);
      list.removeEventListener('pointerleave', leave);
    };
  }, []);
  return (
    <span ref={own} hidden>
      {pointed &&
        createPortal(
          <button
            type="button"
            // Not in the tab order: the keyboard's menu key opens the same menu.
            tabIndex={-1}
            aria-label={t.messageOptions}
            style={pointed.isOwn ? styles.beforeOwn : styles.afterOthers}
            onClick={({ clientX, clientY }) =>
              pointed.bubble.dispatchEvent(
                new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY }),
              )
            }
          >
            <Icon name="more" size={17} color={colors.inkSoft} strokeWidth={2.6} />
          </button>,
          pointed.bubble,
        )}
    </span>
  );
}

const sign: CSSProperties = {
  position: 'absolute',
  insetBlockStart: 2,
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  width: 30,
  height: 30,
  marginInline: 6,
  padding: 0,
  border: 0,
  borderRadius: 15,
  cursor: 'pointer',
  backgroundColor: colors.surface,
  boxShadow: '0 1px 4px rgba(30,15,5,0.2)',
};

const styles = {
  beforeOwn: { ...sign, insetInlineEnd: '100%' },
  afterOthers: { ...sign, insetInlineStart: '100%' },
};
