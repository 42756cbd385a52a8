/**
 * The scroll position of a conversation. Visible messages stay in place while others are added, removed or
 * resized. The browser's scroll anchoring does most of that, but not at the two ends of the list.
 */
import debounce from 'lodash/debounce.js';
import { type RefObject, useLayoutEffect, useState } from 'react';
import { useStore } from 'react-redux';
import { getSortTime } from '../../../store/conversations/message_order';
import { showScrollToBottomButton, unreadMessagesBegun } from '../../../store/conversations/slice';
import { useAppSelector } from '../../../store/hooks';
import {
  getLoadedMessage,
  getSortedMessagesTypesOfSelectedConversation,
  type MessageMarks,
} from '../../../store/messages/list';
import { getIsAppFocused } from '../../../store/section/selectors';
import type { InboxStore } from '../../../store/store';
import { noteMovedContent } from '../../../ui/presses/ignore_late_clicks';
import {
  DATES,
  findLastAbove,
  findMessageElement,
  getMessageElements,
  getMessageId,
} from './message_elements';
import { fetchWhatIsNear } from './paging';
import { noteWhatIsSeen } from './reading';
import { findSearchedWord } from './searched_word';

/** Messages that have moved by more than this may not be where the user has seen them. */
const LEAST_MOVE_PX = 5;
/** If the list is scrolled this close to its end, it counts as being at the end. */
const END_PX = 5;
const SPACE_ABOVE_PX = 50;
/**
 * How long the date at the top edge stays after the last step of scrolling. If it disappeared between two
 * steps, the browser would have to compute the layout of the chat each time.
 */
const DATE_SHOWN_MS = 700;
/** A user who moves the pointer to a message clicks within this time after the last movement. */
const AIMING_MS = 300;
/** New messages don't wait longer than this, even if the pointer goes on moving. */
const LONGEST_AIMING_MS = 1500;

export function usePlace(container: RefObject<HTMLDivElement | null>, drawn: MessageMarks[]): void {
  const store = useStore() as InboxStore;
  const [place] = useState(() => new Place(store, container));
  const openings = useAppSelector(state => state.conversations.openings);
  const isFocused = useAppSelector(getIsAppFocused);
  const mostRecentMessageId = useAppSelector(state => state.conversations.mostRecentMessageId);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening starts at a new position
  useLayoutEffect(() => place.goToStart(drawn), [place, openings]);
  useLayoutEffect(() => place.watch(), [place]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of any of these can move the messages
  useLayoutEffect(() => place.keep(drawn), [place, drawn, mostRecentMessageId, isFocused]);
}

/** The place of a chat that another section of the window has replaced. */
interface LeftPlace {
  openings: number;
  messageId: string;
  top: number;
  isAtEnd: boolean;
}

let left: LeftPlace | undefined;

class Place {
  private openings = 0;
  private drawn: MessageMarks[] = [];
  private isAtEnd = true;
  /** False if the drawn messages end before the newest one of the conversation. */
  private isEndDrawn = true;
  /** True while the user moves the pointer over the messages. */
  private isAiming = false;
  /** The highest possible `scrollTop` at the last paint. */
  private end = 0;
  /** The time of the newest message that was in view while the window had the focus. */
  private seenUntil = 0;
  /** The message that keeps its position: the first one that is not cut off at the top. */
  private held: { element: HTMLElement; top: number } | undefined;
  private cutOff: HTMLElement | undefined;
  /** Where the visible messages were at the last paint. */
  private readonly tops = new Map<Element, number>();

  constructor(
    private readonly store: InboxStore,
    private readonly container: RefObject<HTMLDivElement | null>,
  ) {}

  private get view(): HTMLDivElement {
    return this.container.current!;
  }

  /**
   * Scrolls to the message that the user jumps to, or else to the first unread one, or else to the end. If the
   * user returns from another section of the window, scrolls to where they were.
   */
  goToStart(drawn: MessageMarks[]): void {
    const state = this.store.getState();
    const { animateQuotedMessageId, firstUnreadMessageId, openings } = state.conversations;
    this.openings = openings;
    this.drawn = drawn;
    this.seenUntil = 0;
    this.noteEnd();
    const target = findMessageElement(animateQuotedMessageId ?? firstUnreadMessageId ?? '');
    if (left?.openings === openings) {
      this.returnTo(left);
    } else if (target) {
      const [message, view] = [target.getBoundingClientRect(), this.view.getBoundingClientRect()];
      const toTop = message.top - view.top;
      const toMiddle = toTop + (message.height - view.height) / 2;
      const word =
        animateQuotedMessageId && findSearchedWord(state, animateQuotedMessageId, target);
      const toWord = word ? word.top - view.top - view.height / 2 : toTop;
      // In a long message, scroll to the word that was searched for.
      this.view.scrollTop +=
        (animateQuotedMessageId ? Math.max(toTop, toWord) : toMiddle) - SPACE_ABOVE_PX;
    } else {
      this.view.scrollTop = this.view.scrollHeight;
    }
    this.end = getEnd(this.view);
    this.rememberPlace();
    // Hide the button for scrolling to the end. In a list that is too short to scroll, no scroll event would
    // do that.
    if (this.isAtEnd && this.isEndDrawn) this.store.dispatch(showScrollToBottomButton(false));
  }

  private returnTo({ messageId, top, isAtEnd }: LeftPlace): void {
    const message = findMessageElement(messageId);
    if (message) this.view.scrollTop += message.getBoundingClientRect().top - top;
    if (isAtEnd || !message) this.follow();
  }

  /**
   * Call this after the messages have changed, before the change is painted. Keeps the visible messages where
   * they are, or the end of the conversation in view.
   */
  keep(drawn = this.drawn): void {
    this.drawn = drawn;
    if (this.isAtEnd && this.isEndDrawn) {
      // While the user selects text with the mouse, scrolling would also select other messages. While the pointer
      // moves to a message, scrolling would put another one in its place.
      if (this.isAiming || this.view.matches(':active')) {
        this.lookForMoves();
        this.holdOn();
        return;
      }
      this.follow();
    } else if (this.held?.element.isConnected && this.view.scrollTop === 0) {
      // When the list is scrolled to its very top, the browser doesn't keep the messages in place, so do it
      // here.
      this.view.scrollTop = this.held.element.getBoundingClientRect().top - this.held.top;
    }
    this.end = getEnd(this.view);
    this.isAtEnd = this.end - this.view.scrollTop <= END_PX;
    this.noteEnd();
    this.lookForMoves();
    this.lookAround();
  }

  /** A click on a message that has moved without the user would hit the wrong one. */
  private lookForMoves(): void {
    const hasMoved = [...this.tops].some(
      ([element, top]) =>
        element.isConnected && Math.abs(element.getBoundingClientRect().top - top) > LEAST_MOVE_PX,
    );
    if (hasMoved) noteMovedContent(this.view);
  }

  /** Scrolls to the end, but not past the first message that the user hasn't seen. */
  private follow(): void {
    const unseen = this.findFirstUnseen();
    const message = unseen && findMessageElement(unseen)?.getBoundingClientRect();
    const toUnseen = message
      ? message.top - this.view.getBoundingClientRect().top
      : Number.POSITIVE_INFINITY;
    if (toUnseen >= getEnd(this.view) - this.view.scrollTop) {
      this.view.scrollTop = this.view.scrollHeight;
      return;
    }
    this.view.scrollTop += Math.max(toUnseen - SPACE_ABOVE_PX, 0);
    this.store.dispatch(unreadMessagesBegun(unseen!));
  }

  private findFirstUnseen(): string | undefined {
    const state = this.store.getState();
    return this.drawn.findLast(({ messageId }) => {
      const message = getLoadedMessage(state, messageId);
      return message?.propsForMessage.isUnread && getSortTime(message) > this.seenUntil;
    })?.messageId;
  }

  watch(): () => void {
    const { view } = this;
    const endScrolling = debounce(() => delete view.dataset.scrolling, DATE_SHOWN_MS);
    const onScroll = () => {
      view.dataset.scrolling = 'true';
      endScrolling();
      this.hideCoveredDates();
      this.rememberPlace();
      this.lookAround();
    };
    // The observer runs after the layout and before the paint, so the user never sees a message in the wrong
    // place.
    const sizes = new ResizeObserver(() => this.keep());
    sizes.observe(view);
    sizes.observe(view.firstElementChild!);
    view.addEventListener('scroll', onScroll, { passive: true });
    const endAiming = debounce(
      () => {
        this.isAiming = false;
        this.keep();
      },
      AIMING_MS,
      { maxWait: LONGEST_AIMING_MS },
    );
    const onMove = () => {
      this.isAiming = true;
      endAiming();
    };
    view.addEventListener('pointermove', onMove, { passive: true });
    const onRelease = () => this.keep();
    window.addEventListener('pointerup', onRelease);
    // After dragging a picture or text, there is no `pointerup`.
    window.addEventListener('dragend', onRelease);
    return () => {
      this.leave();
      sizes.disconnect();
      window.removeEventListener('pointerup', onRelease);
      window.removeEventListener('dragend', onRelease);
      view.removeEventListener('scroll', onScroll);
      view.removeEventListener('pointermove', onMove);
      endScrolling.flush();
      endAiming.cancel();
    };
  }

  private leave(): void {
    const { openings, held, isAtEnd, isEndDrawn } = this;
    left = {
      openings,
      // An empty chat has no message to return to.
      messageId: held ? getMessageId(held.element) : '',
      top: held?.top ?? 0,
      isAtEnd: isAtEnd && isEndDrawn,
    };
  }

  /** Hides each date that the next one covers, because it may be wider than that one. */
  private hideCoveredDates(): void {
    const dates = [...this.view.querySelectorAll(DATES)];
    const places = dates.map(date => date.getBoundingClientRect());
    for (const [index, date] of dates.entries()) {
      date.toggleAttribute('data-covered', places[index].bottom > places[index + 1]?.top);
    }
  }

  private noteEnd(): void {
    const state = this.store.getState();
    // A new message is drawn a moment after it was loaded. Until then, keep the old value.
    if (this.drawn !== getSortedMessagesTypesOfSelectedConversation(state)) return;
    const newest = this.drawn.at(0)?.messageId ?? null;
    this.isEndDrawn = newest === state.conversations.mostRecentMessageId;
  }

  private rememberPlace(): void {
    // If messages were added since the last paint, measure from the old end. Otherwise a user who was there
    // would seem to have scrolled up.
    const end = Math.min(this.end, getEnd(this.view));
    this.isAtEnd = end - this.view.scrollTop <= END_PX;
    this.holdOn();
  }

  /**
   * Chooses the message that stays in its place on the screen when other messages are added or removed, and
   * stores where the visible messages are.
   */
  private holdOn(): void {
    const elements = getMessageElements(this.view);
    const { top, bottom } = this.view.getBoundingClientRect();
    const index = findLastAbove(elements, top);
    const element = elements[index + 1];
    const elementTop = element?.getBoundingClientRect().top;
    this.held = element && { element, top: elementTop };
    this.tops.clear();
    const last = findLastAbove(elements, bottom);
    for (let visible = index + 1; visible <= last; visible++) {
      this.tops.set(elements[visible], elements[visible].getBoundingClientRect().top);
    }
    // The message at the top may be cut off. Exclude it from the browser's scroll anchoring, so that the
    // message below it stays in place instead.
    const cutOff = element && elementTop < bottom ? elements[index] : undefined;
    if (cutOff !== this.cutOff) {
      this.cutOff?.style.removeProperty('overflow-anchor');
      cutOff?.style.setProperty('overflow-anchor', 'none');
      this.cutOff = cutOff;
    }
  }

  private lookAround(): void {
    this.holdOn();
    this.seenUntil = noteWhatIsSeen(this.store, this.view) ?? this.seenUntil;
    fetchWhatIsNear(this.store, this.view, this.drawn);
  }
}

function getEnd({ scrollHeight, clientHeight }: HTMLElement): number {
  return scrollHeight - clientHeight;
}
