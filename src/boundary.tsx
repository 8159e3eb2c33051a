import { Component, type ReactNode } from 'react';

type BoundaryProps = { otherwise: ReactNode; children: ReactNode };

/** Shows `otherwise` in place of what can't be drawn. */
export class Boundary extends Component<BoundaryProps, { failed: boolean }> {
  override state = { failed: false };
  static getDerivedStateFromError = () => ({ failed: true });

  override render() {
    return this.state.failed ? this.props.otherwise : this.props.children;
  }
}
