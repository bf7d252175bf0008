// The countdown under a one-time code: how long the code lives, then the offer to send another.
import type { ComponentChildren, CSSProperties } from 'preact';
import { HtmlText } from '~/ravel_app/html/html_text';
import { State } from '~/toolkit/state';
import css from './timer_widget.module.css';

type Props = {
  /** "{timer}" stands for the time left; without it the time follows the text. */
  workingText: string;
  /** Sends another code when it is tapped, or only its link when it has one. */
  finishedText: string;
  /** In seconds. */
  lifeTime: number;
  /** How often the time is drawn, in milliseconds. */
  period?: number;
  /** The look of the text while it counts, and afterwards. */
  activeStyle?: CSSProperties;
  finishedStyle?: CSSProperties;
  /** Says whether another code is on its way: only then the countdown starts again. */
  onResend(): boolean | Promise<boolean>;
};

export class TimerWidget extends State<Props> {
  private end = this.newEnd();
  private asking = false;
  private readonly ticks = setInterval(() => this.redraw(), this.props.period ?? 1000);

  override dispose(): void {
    clearInterval(this.ticks);
    super.dispose();
  }

  build(): ComponentChildren {
    const { workingText, finishedText, activeStyle, finishedStyle } = this.props;
    // By the clock, since a view in the background gets no ticks.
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
    if (this.asking) return;
    this.asking = true;
    try {
      if (await this.props.onResend()) this.end = this.newEnd();
    } finally {
      this.asking = false;
      this.redraw();
    }
  };
}

/** 65 is "1:05". */
function minutes(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
