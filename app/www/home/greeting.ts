declare const APP_CODE: string

const NAME = `
██  ██  ██  ██    ██   ████████
██ ██   ██  ██    ██  ██      ██
████    ██  ██    ██  ██      ██
██ ██   ██   ██  ██   ██      ██
██  ██  ██    ████     ████████
`

/** For those who look behind the page. */
export const greet = (): void =>
  console.log(`%c你好，欢迎来到\n${NAME}\n${APP_CODE}`, 'color: #3ccfb6; font-size: 3px; line-height: 1')
