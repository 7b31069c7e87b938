/** Lets the user choose pictures; gives none when they close the chooser. */
export function chooseFiles(count: number): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    accept: '.png,.jpg,.jpeg',
    multiple: count > 1,
  })
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])].slice(0, count)))
    input.addEventListener('cancel', () => resolve([]))
    input.click()
  })
}
