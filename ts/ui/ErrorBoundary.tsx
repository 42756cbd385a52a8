import { Component, type ReactNode } from 'react';
import { log } from '../util/logger';

interface ErrorBoundaryProps {
  /** What is drawn here, for the log. */
  name: string;
  children: ReactNode;
  onError?: () => void;
  /** in place of what has failed; nothing by default */
  fallback?: (retry: () => void) => ReactNode;
}

/** What throws while it is drawn is left out, and everything around it stays. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    log.error(`"${this.props.name}" could not be drawn`, error);
    this.props.onError?.();
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return this.props.fallback?.(this.retry) ?? null;
  }

  private readonly retry = () => this.setState({ hasFailed: false });
}
