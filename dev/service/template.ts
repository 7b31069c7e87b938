type Data = Record<string, unknown>

const valueAt = (path: string, data: Data) =>
  path.split('.').reduce<unknown>((value, name) => (value as Data | undefined)?.[name], data)

const escape = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;').replaceAll('\n', '<br>')

/** As much of the service's template language as its pages need: `${a.b}` and `<#list a as b>…</#list>`. */
export const renderTemplate = (template: string, data: Data): string =>
  template.replaceAll(
    /<#list ([^\s>]+) as ([^\s>]+)>([\s\S]*?)<\/#list>|\$\{([^}]+)\}/g,
    (_, list?: string, name = '', body = '', path = '') =>
      list
        ? ((valueAt(list, data) ?? []) as unknown[])
            .map((entry) => renderTemplate(body, { ...data, [name]: entry }))
            .join('')
        : escape(String(valueAt(path.trim(), data) ?? '')),
  )
