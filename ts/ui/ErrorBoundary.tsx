import { Component, type ReactNode } from 'react';
import { log } from '../util/logger';

interface ErrorBoundaryProps {
  /** Names the children in the log if they fail. */
  name: string;
  children: ReactNode;
  onError?: () => void;
  /** Rendered in place of the failed children. The default is null. */
  fallback?: (retry: () => void) => ReactNode;
}

/** Removes its children if one of them throws while rendering. The rest of the page stays. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    log.error(`could not render "${this.props.name}"`, error);
    this.props.onError?.();
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return this.props.fallback?.(this.retry) ?? null;
  }

  private readonly retry = () => this.setState({ hasFailed: false });
}
