/** Measures, in the window of somebody with a long statement, how long the wallet takes to open. */
import '../../../../tests/wallet_page';
import { untilPainted } from '../../../ui/testing/until_painted';

declare global {
  interface Window {
    measureWallet: typeof measureWallet;
  }
}

window.measureWallet = measureWallet;

interface Times {
  /** until something can be read, and until all rows are there */
  first: number;
  all: number;
  /** the same elements without anything behind them */
  plain: number;
}

/** Gives the medians. */
async function measureWallet(rounds: number): Promise<Times> {
  const press = (name: string) => () =>
    document.querySelector<HTMLElement>(`nav [aria-label="${name}"]`)!.click();
  const place = document.querySelector('main')!.parentElement!;
  const plain = document.createElement('div');
  plain.className = place.className;
  const { innerHTML } = place;
  const count = () => place.querySelectorAll('li').length;
  const rows = count();
  const times = { first: [] as number[], all: [] as number[], plain: [] as number[] };
  for (let round = 0; round < rounds; round++) {
    await untilPainted(press('Chat'));
    const first = await untilPainted(press('Wallet'));
    const painted = performance.now();
    times.first.push(first);
    while (count() < rows) await untilPainted(() => {});
    times.all.push(first + performance.now() - painted);
    await untilPainted(press('Chat'));
    place.style.display = 'none';
    times.plain.push(
      await untilPainted(() => {
        plain.innerHTML = innerHTML;
        place.after(plain);
      }),
    );
    plain.remove();
    place.style.display = '';
  }
  const findMedian = (list: number[]) => list.sort((a, b) => a - b)[Math.floor(rounds / 2)];
  return {
    first: findMedian(times.first),
    all: findMedian(times.all),
    plain: findMedian(times.plain),
  };
}
