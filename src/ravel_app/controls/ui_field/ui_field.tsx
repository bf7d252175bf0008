// Form row with a label above its content.
import type { ComponentChildren } from 'preact';

export function UiField({ label, children }: { label?: ComponentChildren; children?: ComponentChildren }) {
  return (
    <div>
      {label}
      <div style={{ display: 'flex' }}>{children}</div>
    </div>
  );
}
