// The sign of something that goes on, perhaps for an hour. It turns in steps: an animation has the whole window painted
// sixty times a second, and each typed letter waits for that.
import { useEffect, useRef } from 'react';

const stepMs = 400;
const steps = 8;

export function AtWork() {
  const sign = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    let step = 0;
    const timer = setInterval(() => {
      step = (step + 1) % steps;
      sign.current!.style.rotate = `${step / steps}turn`;
    }, stepMs);
    return () => clearInterval(timer);
  }, []);
  return <span className="chat-at-work" ref={sign} />;
}
