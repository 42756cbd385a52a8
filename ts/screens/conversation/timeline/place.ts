/**
 * Where in its messages a conversation is shown. What the reader looks at stays where it is, whatever
 * comes, goes or grows around it. The browser sees to that, but not at the two ends of the list.
 */
import { type RefObject, useLayoutEffect, useState } from 'react';
import { useStore } from 'react-redux';
import { showScrollToBottomButton } from '../../../store/conversations/slice';
import { useAppSelector } from '../../../store/hooks';
import {
  getLoadedMessage,
  getSortedMessagesTypesOfSelectedConversation,
  type MessageMarks,
} from '../../../store/messages/list';
import { getIsAppFocused } from '../../../store/section/selectors';
import type { InboxStore } from '../../../store/store';
import { findLastAbove, findMessageElement, getMessageElements } from './message_elements';
import { fetchWhatIsNear } from './paging';
import { noteWhatIsSeen } from './reading';
import { findSearchedWord } from './searched_word';

/** Somebody who is that near to the end wants to be there. */
const END_PX = 5;
const SPACE_ABOVE_PX = 50;

export function usePlace(container: RefObject<HTMLDivElement | null>, drawn: MessageMarks[]): void {
  const store = useStore() as InboxStore;
  const [place] = useState(() => new Place(store, container));
  const openings = useAppSelector(state => state.conversations.openings);
  const isFocused = useAppSelector(getIsAppFocused);
  const mostRecentMessageId = useAppSelector(state => state.conversations.mostRecentMessageId);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening has a place of its own
  useLayoutEffect(() => place.goToStart(), [place, openings]);
  useLayoutEffect(() => place.watch(), [place]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: that is what moves it
  useLayoutEffect(() => place.keep(drawn), [place, drawn, mostRecentMessageId, isFocused]);
}

class Place {
  private drawn: MessageMarks[] = [];
  private isAtEnd = true;
  /** or else what is drawn ends before the conversation does, and more will follow */
  private isEndDrawn = true;
  /** how far the list could be scrolled when it was last painted */
  private end = 0;
  /** up to the message that comes now */
  private isAllRead = true;
  /** the first message that is whole in view */
  private held: { element: HTMLElement; top: number } | undefined;
  private cutOff: HTMLElement | undefined;

  constructor(
    private readonly store: InboxStore,
    private readonly container: RefObject<HTMLDivElement | null>,
  ) {}

  private get view(): HTMLDivElement {
    return this.container.current!;
  }

  /** At the message of a jump, else where reading has stopped, else at the end. */
  goToStart(): void {
    const state = this.store.getState();
    const { animateQuotedMessageId, firstUnreadMessageId } = state.conversations;
    this.isAllRead = !firstUnreadMessageId;
    this.isEndDrawn = this.isEndLoaded();
    const target = findMessageElement(animateQuotedMessageId ?? firstUnreadMessageId ?? '');
    if (target) {
      const [message, view] = [target.getBoundingClientRect(), this.view.getBoundingClientRect()];
      const toTop = message.top - view.top;
      const toMiddle = toTop + (message.height - view.height) / 2;
      const word =
        animateQuotedMessageId && findSearchedWord(state, animateQuotedMessageId, target);
      const toWord = word ? word.top - view.top - view.height / 2 : toTop;
      // a long message is shown from where it contains what was searched for
      this.view.scrollTop +=
        (animateQuotedMessageId ? Math.max(toTop, toWord) : toMiddle) - SPACE_ABOVE_PX;
    } else {
      this.view.scrollTop = this.view.scrollHeight;
    }
    this.end = getEnd(this.view);
    this.rememberPlace();
    // a view that can't be scrolled would never report that the end is there
    if (this.isAtEnd && this.isEndDrawn) this.store.dispatch(showScrollToBottomButton(false));
  }

  /** After a change, and before it is painted. */
  keep(drawn = this.drawn): void {
    this.drawn = drawn;
    if (this.isAtEnd && this.isAllRead && this.isEndDrawn) {
      this.view.scrollTop = this.view.scrollHeight;
    } else if (this.held?.element.isConnected && this.view.scrollTop === 0) {
      // the one place at which the browser holds nothing
      this.view.scrollTop = this.held.element.getBoundingClientRect().top - this.held.top;
    }
    this.end = getEnd(this.view);
    if (!this.isEndDrawn) this.isAtEnd = this.end - this.view.scrollTop <= END_PX;
    this.noteEnd();
    this.lookAround();
  }

  watch(): () => void {
    const { view } = this;
    const onScroll = () => {
      view.dataset.scrolling = 'true';
      this.rememberPlace();
      this.lookAround();
    };
    // these are heard after the layout and before the paint
    const sizes = new ResizeObserver(() => this.keep());
    sizes.observe(view);
    sizes.observe(view.firstElementChild!);
    const onScrollEnd = () => delete view.dataset.scrolling;
    view.addEventListener('scroll', onScroll, { passive: true });
    view.addEventListener('scrollend', onScrollEnd);
    return () => {
      sizes.disconnect();
      view.removeEventListener('scrollend', onScrollEnd);
      view.removeEventListener('scroll', onScroll);
    };
  }

  private noteEnd(): void {
    const { mostRecentMessageId } = this.store.getState().conversations;
    // a new message that is still to be drawn follows on the end
    const isDrawn = this.isEndDrawn || this.drawn[0]?.messageId === mostRecentMessageId;
    this.isEndDrawn = isDrawn && this.isEndLoaded();
  }

  private isEndLoaded(): boolean {
    const state = this.store.getState();
    const newest = getSortedMessagesTypesOfSelectedConversation(state).at(0);
    return newest?.messageId === state.conversations.mostRecentMessageId;
  }

  private rememberPlace(): void {
    // what has grown or shrunk since is no reason to leave the end
    const end = Math.min(this.end, getEnd(this.view));
    this.isAtEnd = end - this.view.scrollTop <= END_PX;
    this.holdOn();
  }

  /** Chooses what shall keep its place: the first message that is not cut off by the upper edge. */
  private holdOn(): void {
    const elements = getMessageElements(this.view);
    const { top, bottom } = this.view.getBoundingClientRect();
    const index = findLastAbove(elements, top);
    const element = elements[index + 1];
    const elementTop = element?.getBoundingClientRect().top;
    this.held = element && { element, top: elementTop };
    // the browser would hold on to the upper end of the one that is cut off
    const cutOff = element && elementTop < bottom ? elements[index] : undefined;
    if (cutOff !== this.cutOff) {
      this.cutOff?.style.removeProperty('overflow-anchor');
      cutOff?.style.setProperty('overflow-anchor', 'none');
      this.cutOff = cutOff;
    }
  }

  private lookAround(): void {
    this.holdOn();
    if (noteWhatIsSeen(this.store, this.view)) this.isAllRead = true;
    else if (this.isNewestUnread()) this.isAllRead = false;
    fetchWhatIsNear(this.store, this.view, this.drawn);
  }

  private isNewestUnread(): boolean {
    // one that is still to be drawn has not been missed
    const newest = getLoadedMessage(this.store.getState(), this.drawn[0]?.messageId);
    return Boolean(newest?.propsForMessage.isUnread);
  }
}

function getEnd({ scrollHeight, clientHeight }: HTMLElement): number {
  return scrollHeight - clientHeight;
}
