/* The risk-control service's script: a small picture question that yields a request id once answered rightly. */
;(() => {
  const SHAPES = {
    星星: 'M12 2l3 7 7 .6-5.4 4.6 1.7 7.1L12 17.4l-6.3 3.9 1.7-7.1L2 9.6 9 9z',
    月亮: 'M20 14.5A9 9 0 1 1 9.5 4a7.5 7.5 0 0 0 10.5 10.5z',
    爱心: 'M12 21C4 15 2 11.500 2 8.500 2 5.500 4.300 3.500 7 3.500c2 0 3.800 1 5 3 1.200-2 3-3 5-3 2.700 0 5 2 5 5 0 3-2 6.500-10 12.500z',
    水滴: 'M12 2c4 6 7 9 7 13a7 7 0 0 1-14 0c0-4 3-7 7-13z',
    闪电: 'M13 2L4 14h6l-1 8 9-12h-6z',
    云朵: 'M7 19a5 5 0 0 1-.5-10A6.500 6.500 0 0 1 19 10.500 4.300 4.300 0 0 1 18 19z',
  }

  const ANSWER_TIME = 100

  const sheet = new CSSStyleSheet()
  sheet.replaceSync(`
    dialog { width: min(var(--width), 90vw); padding: 20px; border: 0; border-radius: 12px; font: 14px var(--font, system-ui);
      color: var(--text-1, #1c232d); background: var(--bg-4, #fff); box-shadow: var(--shadow-pop, 0 8px 28px rgb(0 0 0 / 25%)); }
    dialog::backdrop { background: var(--overlay, rgb(0 0 0 / 45%)); }
    header { display: flex; justify-content: space-between; margin-bottom: 16px; }
    .grid { display: grid; grid-template-columns: repeat(3, 1fr); gap: 8px; }
    button { border: 0; border-radius: 8px; color: inherit; background: none; cursor: pointer; }
    .grid button { padding: 20px 0; color: var(--accent, #0a7f6b); background: var(--bg-input, #eef1f4); }
    .grid button:hover { background: var(--accent-soft, #d9efe9); }
    button:focus-visible { outline: 2px solid var(--accent, #0a7f6b); outline-offset: 1px; }
    .grid svg { width: 36px; fill: currentColor; }
  `)

  const shuffled = (list) =>
    list
      .map((value) => [Math.random(), value])
      .sort(([a], [b]) => a - b)
      .map(([, value]) => value)

  function createWidget({ width = '320px' }) {
    const hears = { success: () => {}, close: () => {}, error: () => {} }
    let host

    const reset = () => {
      host?.remove()
      host = undefined
    }
    // As with real ones the outcome comes a moment after the click.
    const end = (event, outcome) => {
      reset()
      setTimeout(() => hears[event](outcome), ANSWER_TIME)
    }
    const answer = (pass) =>
      end('success', {
        pass,
        rid: pass ? `kvrid${Date.now()}${Math.random().toString(36).slice(2, 8)}` : '',
      })

    function verify() {
      reset()
      const names = shuffled(Object.keys(SHAPES))
      const wanted = names[Math.floor(Math.random() * names.length)]
      host = document.createElement('div')
      const root = host.attachShadow({ mode: 'open' })
      root.adoptedStyleSheets = [sheet]
      root.innerHTML = `<dialog aria-label="安全验证"><header><span>请点选：<b>${wanted}</b></span><button class="close" aria-label="关闭">✕</button></header>
        <div class="grid">${names.map((name) => `<button aria-label="${name}"><svg viewBox="0 0 24 24"><path d="${SHAPES[name]}"/></svg></button>`).join('')}</div></dialog>`
      const dialog = root.querySelector('dialog')
      dialog.style.setProperty('--width', width)
      for (const button of root.querySelectorAll('.grid button')) {
        button.addEventListener('click', () => answer(button.getAttribute('aria-label') === wanted))
      }
      const close = () => end('close')
      root.querySelector('.close').addEventListener('click', close)
      dialog.addEventListener('cancel', close)
      document.body.append(host)
      dialog.showModal()
    }

    return {
      verify,
      reset,
      onSuccess: (handler) => (hears.success = handler),
      onClose: (handler) => (hears.close = handler),
      onError: (handler) => (hears.error = handler),
    }
  }

  window.initSMCaptcha = (settings, ready) => ready(createWidget(settings))
})()
