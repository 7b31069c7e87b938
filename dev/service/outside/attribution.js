/* The attribution service's web script, as far as shared pages use it. */
window.InstallAttribution = class {
  static parseUrlParams() {
    const [, hash = ''] = location.href.split('?')
    return Object.fromEntries(new URLSearchParams(`${location.search.slice(1)}&${hash}`))
  }

  constructor(options, params) {
    Object.assign(this, { options, params })
  }
}
