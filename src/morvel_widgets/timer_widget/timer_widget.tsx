// The countdown below a one-time code. It shows how long the code is valid, and then offers to send another.
import type { ComponentChildren, CSSProperties } from 'preact';
import { HtmlText } from '~/ravel_app/html/html_text';
import { State } from '~/toolkit/state';
import css from './timer_widget.module.css';

type Props = {
  /**
   * The text during the countdown. "{timer}" stands for the remaining time. If the text doesn't contain "{timer}", the
   * time is added at the end.
   */
  workingText: string;
  /**
   * The text after the countdown. A tap on it sends another code. If the text contains a link, only a tap on the link
   * sends another code.
   */
  finishedText: string;
  /** How long the code is valid, in seconds. */
  lifeTime: number;
  /** Milliseconds between updates of the remaining time. */
  period?: number;
  /** Styles of the text during the countdown and after it. */
  activeStyle?: CSSProperties;
  finishedStyle?: CSSProperties;
  /** Sends another code. Returns whether that succeeded. If so, the countdown starts again. */
  onResend(): boolean | Promise<boolean>;
};

export class TimerWidget extends State<Props> {
  private end = this.newEnd();
  private isResending = false;
  private readonly ticks = setInterval(() => this.redraw(), this.props.period ?? 1000);

  override dispose(): void {
    clearInterval(this.ticks);
    super.dispose();
  }

  build(): ComponentChildren {
    const { workingText, finishedText, activeStyle, finishedStyle } = this.props;
    // Calculated from the clock, because timers can stop while the web view is in the background.
    const left = Math.round((this.end - Date.now()) / 1000);
    const working = workingText.includes('{timer}') ? workingText : `${workingText} {timer}`;
    const text = left < 0 ? finishedText : working;
    const args = { timer: minutes(Math.max(0, left)) };
    const hasLink = /<a[\s>]/.test(text);
    const isOver = left < 0;
    const words = <HtmlText text={text} args={args} {...(left <= 0 && { onLink: this.resend })} />;
    const look = {
      class: `${css.timer} ${isOver || hasLink ? '' : css.working}`,
      style: isOver ? finishedStyle : activeStyle,
    };
    if (left > 0 || hasLink) return <div {...look}>{words}</div>;
    return (
      <button {...look} type="button" onClick={this.resend}>
        {words}
      </button>
    );
  }

  private newEnd(): number {
    return Date.now() + this.props.lifeTime * 1000;
  }

  private readonly resend = async (): Promise<void> => {
    if (this.isResending) return;
    this.isResending = true;
    try {
      if (await this.props.onResend()) this.end = this.newEnd();
    } finally {
      this.isResending = false;
      this.redraw();
    }
  };
}

/** Formats seconds as minutes, so that 65 becomes "1:05". */
function minutes(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
