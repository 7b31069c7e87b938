import { useListener } from '@/core/page/lifetime'

/** Lets Enter confirm wherever the focus is, except on a button, which the key presses by itself. */
export function useEnterKey(confirm: () => void): void {
  useListener('keyup', ({ key, target }) => {
    const isButton = target instanceof Element && target.matches('button:not([role=checkbox])')
    if (key === 'Enter' && !isButton) confirm()
  })
}
