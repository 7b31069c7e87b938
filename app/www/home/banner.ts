const THEME_TIME = 3000

/** Shows the banner by day and by night in turn, and the theme of a dot that is clicked. */
export function startBanner(banner: Element): void {
  const dots = [...banner.querySelectorAll('.themes button')]
  let shown = 0
  let cycle: ReturnType<typeof setInterval> | undefined

  function show(theme: number) {
    shown = theme
    banner.classList.toggle('night', theme === 1)
    dots.forEach((dot, place) => dot.setAttribute('aria-pressed', String(place === theme)))
  }
  function restart() {
    clearInterval(cycle)
    // Whoever wants no motion has the dots.
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
    cycle = setInterval(() => show(1 - shown), THEME_TIME)
  }

  dots.forEach((dot, place) =>
    dot.addEventListener('click', () => {
      show(place)
      restart()
    }),
  )
  restart()
}
